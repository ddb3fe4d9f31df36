// Shows a notice on the desktop, and opens the game when it is clicked, or the page of the web that the LINK names:
//
//   reminder MARK TITLE TEXT ICON GAME LINK [END]
//
// This is a program of its own, because the game is closed when most notices come. It runs until the notice is
// answered, since some desktops remove a notice with its sender. When it is told to end, it removes the notice itself.
// While a game holds the MARK it shows nothing. Nor does it after the END, in seconds since 1970: a computer that slept
// at the notice's time starts this program when it wakes up.
#include <dbus/dbus.h>
#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <limits>
#include <memory>
#include <string>
#include <string_view>

#include "notifications/desktop/SessionCommand.h"

namespace {

constexpr const char *service = "org.freedesktop.Notifications", *path = "/org/freedesktop/Notifications";

using Message = std::unique_ptr<DBusMessage, decltype([](DBusMessage* message) { dbus_message_unref(message); })>;

volatile std::sig_atomic_t isEnding = 0;

bool IsHeld(const char* mark) {
    const int file = open(mark, O_RDONLY | O_CLOEXEC);
    const bool isHeld = file >= 0 && flock(file, LOCK_SH | LOCK_NB) != 0;
    if (file >= 0) close(file);
    return isHeld;
}

// Desktops read a notice as markup.
std::string Escape(std::string_view text) {
    std::string escaped;
    for (const char letter : text) escaped += letter == '&' ? "&amp;" : letter == '<' ? "&lt;" : std::string(1, letter);
    return escaped;
}

// Shows the notice, and returns its number on the desktop, or 0 if that has failed.
dbus_uint32_t Show(DBusConnection* bus, const char* title, const std::string& text, const char* icon) {
    const Message call(dbus_message_new_method_call(service, path, service, "Notify"));
    DBusMessageIter arguments, list, entry, value;
    const auto add = [](DBusMessageIter& to, int type, const auto& what) {
        dbus_message_iter_append_basic(&to, type, &what);
    };
    const char *application = "Dabbleroo", *body = text.c_str(), *click = "default", *hint = "desktop-entry",
               *entryName = "dabbleroo";
    dbus_message_iter_init_append(call.get(), &arguments);
    add(arguments, DBUS_TYPE_STRING, application);
    add(arguments, DBUS_TYPE_UINT32, dbus_uint32_t{0});
    add(arguments, DBUS_TYPE_STRING, icon);
    add(arguments, DBUS_TYPE_STRING, title);
    add(arguments, DBUS_TYPE_STRING, body);
    dbus_message_iter_open_container(&arguments, DBUS_TYPE_ARRAY, "s", &list);
    add(list, DBUS_TYPE_STRING, click);
    add(list, DBUS_TYPE_STRING, application);
    dbus_message_iter_close_container(&arguments, &list);
    dbus_message_iter_open_container(&arguments, DBUS_TYPE_ARRAY, "{sv}", &list);
    dbus_message_iter_open_container(&list, DBUS_TYPE_DICT_ENTRY, nullptr, &entry);
    add(entry, DBUS_TYPE_STRING, hint);
    dbus_message_iter_open_container(&entry, DBUS_TYPE_VARIANT, "s", &value);
    add(value, DBUS_TYPE_STRING, entryName);
    dbus_message_iter_close_container(&entry, &value);
    dbus_message_iter_close_container(&list, &entry);
    dbus_message_iter_close_container(&arguments, &list);
    add(arguments, DBUS_TYPE_INT32, dbus_int32_t{-1});  // the time for which the desktop shows any notice

    DBusError error = DBUS_ERROR_INIT;
    const Message answer(dbus_connection_send_with_reply_and_block(bus, call.get(), DBUS_TIMEOUT_USE_DEFAULT, &error));
    dbus_uint32_t number = 0;
    if (!answer || !dbus_message_get_args(answer.get(), &error, DBUS_TYPE_UINT32, &number, DBUS_TYPE_INVALID))
        std::fprintf(stderr, "the desktop shows no notices: %s\n", error.message);
    return number;
}

void TakeAway(DBusConnection* bus, dbus_uint32_t number) {
    const Message call(dbus_message_new_method_call(service, path, service, "CloseNotification"));
    dbus_message_append_args(call.get(), DBUS_TYPE_UINT32, &number, DBUS_TYPE_INVALID);
    dbus_connection_send(bus, call.get(), nullptr);
    dbus_connection_flush(bus);
}

// Waits until the notice is closed, or nobody needs it any more. True when the player has clicked it.
bool WaitForClick(DBusConnection* bus, dbus_uint32_t number, std::time_t end, const sigset_t& whileWaiting) {
    int socket = -1;
    dbus_connection_get_unix_fd(bus, &socket);
    while (!isEnding && std::time(nullptr) < end) {
        while (const Message message{dbus_connection_pop_message(bus)}) {
            dbus_uint32_t which = 0;
            dbus_message_get_args(message.get(), nullptr, DBUS_TYPE_UINT32, &which, DBUS_TYPE_INVALID);
            if (which != number) continue;
            if (dbus_message_is_signal(message.get(), service, "ActionInvoked")) return true;
            if (dbus_message_is_signal(message.get(), service, "NotificationClosed")) return false;
        }
        pollfd news{socket, POLLIN, 0};
        // The time that it waits stands still while the computer sleeps, so it looks at the clock now and then.
        const timespec pause{std::clamp<std::time_t>(end - std::time(nullptr), 0, 600), 0};
        if (ppoll(&news, 1, &pause, &whileWaiting) > 0) dbus_connection_read_write(bus, 0);
    }
    return false;
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 7 && argumentCount != 8) {  // notices that an older game has scheduled have no END
        std::fprintf(stderr, "reminder MARK TITLE TEXT ICON GAME LINK [END]\n");
        return 2;
    }
    const char *mark = arguments[1], *title = arguments[2], *text = arguments[3], *icon = arguments[4];
    const std::time_t end = argumentCount == 8 && *arguments[7] ? std::strtoll(arguments[7], nullptr, 10)
                                                                : std::numeric_limits<std::time_t>::max();
    if (IsHeld(mark) || std::time(nullptr) >= end) return 0;

    // Who is told to end takes the notice away first, but a desktop that hangs may never say which it is.
    std::signal(SIGTERM, [](int) {
        isEnding = 1;
        alarm(1);
    });

    DBusError error = DBUS_ERROR_INIT;
    DBusConnection* bus = dbus_bus_get(DBUS_BUS_SESSION, &error);
    if (!bus) {
        std::fprintf(stderr, "there is no desktop: %s\n", error.message);
        return 1;
    }
    dbus_bus_add_match(bus, "type='signal',interface='org.freedesktop.Notifications'", &error);
    const dbus_uint32_t number = Show(bus, title, Escape(text), icon);
    if (number == 0) return 1;
    // From now on the signal to end is only let through while the program waits for the click.
    sigset_t ending, before;
    sigemptyset(&ending);
    sigaddset(&ending, SIGTERM);
    sigprocmask(SIG_BLOCK, &ending, &before);
    const bool isClicked = WaitForClick(bus, number, end, before);
    TakeAway(bus, number);  // some desktops leave a notice there after a click
    alarm(0);               // nothing is left that could hang
    if (!isClicked) return 0;

    const std::string link = arguments[6];
    const bool isPage = link.starts_with("https://") || link.starts_with("http://");
    const std::vector<std::string> command =
        SessionCommand({}, isPage ? std::vector<std::string>{"xdg-open", link}
                                  : std::vector<std::string>{arguments[5], "--open", link});
    std::vector<char*> words;
    for (const std::string& word : command) words.push_back(const_cast<char*>(word.c_str()));
    words.push_back(nullptr);
    sigprocmask(SIG_SETMASK, &before, nullptr);
    execvp(words[0], words.data());
    return 1;
}
