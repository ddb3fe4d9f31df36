#include "engine/device/PictureChooser.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <dbus/dbus.h>
#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <memory>
#include <string_view>

#include "base/Log.h"
#include "engine/scene/SceneObject.h"

// The desktop lends its dialogs to programs through a portal on the session's bus. Asked for one, the portal names an
// object at once, and that object tells later what the player did.
namespace {

constexpr const char *portal = "org.freedesktop.portal.Desktop", *portalPath = "/org/freedesktop/portal/desktop",
                     *fileChooser = "org.freedesktop.portal.FileChooser", *request = "org.freedesktop.portal.Request";

using Message = std::unique_ptr<DBusMessage, decltype([](DBusMessage* message) { dbus_message_unref(message); })>;
using Bus = std::unique_ptr<DBusConnection, decltype([](DBusConnection* bus) {
                                dbus_connection_close(bus);
                                dbus_connection_unref(bus);
                            })>;

// A connection of our own, so that nobody else takes its messages.
Bus Connect() {
    const char* driver = SDL_GetCurrentVideoDriver();
    if (driver && std::string_view(driver) == "offscreen") return nullptr;  // nobody would see the dialog
    Bus bus(dbus_bus_get_private(DBUS_BUS_SESSION, nullptr));
    if (bus) dbus_connection_set_exit_on_disconnect(bus.get(), false);
    return bus;
}

// The dialog lies above this window, also above one that fills the screen.
std::string WindowName() {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    SDL_Window* window = SDL_GL_GetCurrentWindow();
#ifdef SDL_VIDEO_DRIVER_X11
    if (window && SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11)
        return fmt::format("x11:{:x}", info.info.x11.window);
#endif
    return "";
}

// Writes values into a message, whose containers close when their writer goes.
class Writer {
public:
    explicit Writer(DBusMessage* message) { dbus_message_iter_init_append(message, &place); }
    Writer(Writer& around, int type, const char* content = nullptr) : around(&around) {
        dbus_message_iter_open_container(&around.place, type, content, &place);
    }
    ~Writer() {
        if (around) dbus_message_iter_close_container(&around->place, &place);
    }
    Writer(const Writer&) = delete;
    Writer& operator=(const Writer&) = delete;

    void Add(const char* text) { dbus_message_iter_append_basic(&place, DBUS_TYPE_STRING, &text); }
    void Add(dbus_uint32_t number) { dbus_message_iter_append_basic(&place, DBUS_TYPE_UINT32, &number); }

private:
    Writer* around = nullptr;
    DBusMessageIter place;
};

Message AskForPicture(const std::string& title) {
    Message call(dbus_message_new_method_call(portal, portalPath, fileChooser, "OpenFile"));
    Writer arguments(call.get());
    arguments.Add(WindowName().c_str());
    arguments.Add(title.c_str());
    Writer options(arguments, DBUS_TYPE_ARRAY, "{sv}"), option(options, DBUS_TYPE_DICT_ENTRY);
    option.Add("filters");
    Writer value(option, DBUS_TYPE_VARIANT, "a(sa(us))"), filters(value, DBUS_TYPE_ARRAY, "(sa(us))"),
        filter(filters, DBUS_TYPE_STRUCT);
    filter.Add("PNG, JPEG");
    Writer kinds(filter, DBUS_TYPE_ARRAY, "(us)");
    for (const char* type : {"image/png", "image/jpeg"}) {
        Writer kind(kinds, DBUS_TYPE_STRUCT);
        kind.Add(dbus_uint32_t{1});  // a type of files; 0 would be a pattern of names
        kind.Add(type);
    }
    return call;
}

// Unlike in a form, a plus is a plus.
std::optional<std::filesystem::path> FileOf(std::string_view address) {
    constexpr std::string_view scheme = "file://";
    if (!address.starts_with(scheme)) return std::nullopt;
    address.remove_prefix(std::min(address.find('/', scheme.size()), address.size()));
    const auto digit = [](char letter) {
        const char* digits = "0123456789abcdef";
        const char* found = letter ? std::strchr(digits, letter | 0x20) : nullptr;
        return found ? static_cast<int>(found - digits) : -1;
    };
    std::string path;
    for (std::size_t i = 0; i < address.size(); ++i) {
        const int high = address[i] == '%' && i + 2 < address.size() ? digit(address[i + 1]) : -1;
        const int low = high >= 0 ? digit(address[i + 2]) : -1;
        path += low >= 0 ? static_cast<char>(16 * high + low) : address[i];
        if (low >= 0) i += 2;
    }
    return path.empty() || path.contains('\0') ? std::nullopt : std::optional<std::filesystem::path>(path);
}

// Whether the portal has ended or crashed while its dialog was open. Then nobody will answer.
bool TellsThatThePortalIsGone(DBusMessage* message) {
    const char *name = "", *before = "", *now = "";
    return dbus_message_is_signal(message, DBUS_INTERFACE_DBUS, "NameOwnerChanged") &&
           dbus_message_get_args(message, nullptr, DBUS_TYPE_STRING, &name, DBUS_TYPE_STRING, &before, DBUS_TYPE_STRING,
                                 &now, DBUS_TYPE_INVALID) &&
           std::string_view(name) == portal && !*now;
}

// The first file of an answer (u response, a{sv} results); none when the player has cancelled.
std::optional<std::filesystem::path> ReadAnswer(DBusMessage* message) {
    DBusMessageIter place, entries;
    dbus_uint32_t response = 1;
    if (!dbus_message_has_signature(message, "ua{sv}") || !dbus_message_iter_init(message, &place)) return std::nullopt;
    dbus_message_iter_get_basic(&place, &response);
    if (response != 0) return std::nullopt;
    dbus_message_iter_next(&place);
    dbus_message_iter_recurse(&place, &entries);
    for (; dbus_message_iter_get_arg_type(&entries) == DBUS_TYPE_DICT_ENTRY; dbus_message_iter_next(&entries)) {
        DBusMessageIter entry, value, addresses;
        const char* text = nullptr;
        dbus_message_iter_recurse(&entries, &entry);
        dbus_message_iter_get_basic(&entry, &text);
        if (std::string_view(text) != "uris") continue;
        dbus_message_iter_next(&entry);
        dbus_message_iter_recurse(&entry, &value);
        if (dbus_message_iter_get_arg_type(&value) != DBUS_TYPE_ARRAY ||
            dbus_message_iter_get_element_type(&value) != DBUS_TYPE_STRING)
            return std::nullopt;
        dbus_message_iter_recurse(&value, &addresses);
        if (dbus_message_iter_get_arg_type(&addresses) != DBUS_TYPE_STRING) return std::nullopt;
        dbus_message_iter_get_basic(&addresses, &text);
        return FileOf(text);
    }
    return std::nullopt;
}

// Listens to the portal while its dialog is open.
class OpenDialog final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    void Open(const std::string& title) {
        bus = Connect();
        if (!bus) return;
        // The answer may come before the portal has named the object that gives it; but all our objects lie in one
        // folder, which has the name of our connection.
        std::string connection = dbus_bus_get_unique_name(bus.get());
        std::ranges::replace(connection, '.', '_');
        const std::string folder = fmt::format("{}/request/{}", portalPath, connection.substr(1));
        dbus_bus_add_match(bus.get(),
                           fmt::format("type='signal',sender='{}',interface='{}',member='Response',path_namespace='{}'",
                                       portal, request, folder)
                               .c_str(),
                           nullptr);
        dbus_bus_add_match(
            bus.get(),
            fmt::format("type='signal',sender='{}',member='NameOwnerChanged',arg0='{}'", DBUS_SERVICE_DBUS, portal)
                .c_str(),
            nullptr);
        dbus_connection_send(bus.get(), AskForPicture(title).get(), &question);
    }

    PictureChooser::Chosen chosen;
    std::function<void()> failed;

protected:
    void Update() override {
        if (!bus || !dbus_connection_read_write(bus.get(), 0)) return Fail();
        while (const Message message{dbus_connection_pop_message(bus.get())}) {
            if (dbus_message_get_reply_serial(message.get()) == question) {
                if (dbus_message_get_type(message.get()) != DBUS_MESSAGE_TYPE_ERROR) continue;
                Log::Warning("the desktop shows no pictures to choose from: {}",
                             dbus_message_get_error_name(message.get()));
                return Fail();
            }
            if (dbus_message_is_signal(message.get(), request, "Response")) return End(ReadAnswer(message.get()));
            if (TellsThatThePortalIsGone(message.get())) return Fail();
        }
    }

private:
    void End(std::optional<std::filesystem::path> file) {
        bus.reset();
        Owner().Destroy();
        if (const auto tell = std::exchange(chosen, nullptr)) tell(std::move(file));
    }
    void Fail() {
        const auto tell = std::exchange(failed, nullptr);
        End(std::nullopt);
        if (tell) tell();
    }

    Bus bus;
    dbus_uint32_t question = 0;
};

Handle<OpenDialog> dialog;
PictureChooser::Presenter present;

}  // namespace

bool PictureChooser::IsAvailable() {
    if (present) return true;
    const Bus bus = Connect();
    if (!bus) return false;
    if (dbus_bus_name_has_owner(bus.get(), portal, nullptr)) return true;
    // It may be started by the first who asks.
    const Message call(
        dbus_message_new_method_call(DBUS_SERVICE_DBUS, DBUS_PATH_DBUS, DBUS_INTERFACE_DBUS, "ListActivatableNames"));
    const Message answer(dbus_connection_send_with_reply_and_block(bus.get(), call.get(), 1000, nullptr));
    char** names = nullptr;
    int count = 0;
    if (!answer || !dbus_message_get_args(answer.get(), nullptr, DBUS_TYPE_ARRAY, DBUS_TYPE_STRING, &names, &count,
                                          DBUS_TYPE_INVALID))
        return false;
    const bool isThere =
        std::any_of(names, names + count, [](const char* name) { return std::string_view(name) == portal; });
    dbus_free_string_array(names);
    return isThere;
}

void PictureChooser::Choose(const std::string& title, Chosen chosen, std::function<void()> failed) {
    if (present) return present(std::move(chosen));
    if (dialog && dialog->chosen) {
        dialog->failed = std::move(failed);
        std::exchange(dialog->chosen, std::move(chosen))(std::nullopt);
        return;
    }
    dialog = &SceneObject::Create("PictureChooser").SurviveSceneChanges().Add<OpenDialog>();
    dialog->chosen = std::move(chosen);
    dialog->failed = std::move(failed);
    dialog->Open(title);
}

PictureChooser::Presenter PictureChooser::SetPresenter(Presenter presenter) {
    return std::exchange(present, std::move(presenter));
}
