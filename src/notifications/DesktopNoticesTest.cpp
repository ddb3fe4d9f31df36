#include "notifications/DesktopNotices.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <unistd.h>

#include "engine/device/PretendDesktop.h"
#include "runtime/Files.h"

// A game that can't start becomes a notice, which must not outlive its welcome.
TEST(DesktopNotices, AProgramThatBecameANoticeEndsWithItOrWhenItIsTold) {
    constexpr const char *service = "org.freedesktop.Notifications", *path = "/org/freedesktop/Notifications";
    PretendDesktop desktop;
    dbus_bus_request_name(desktop.bus, service, 0, nullptr);
    const auto awaitCall = [&](const char* method) {
        for (;;) {
            dbus_connection_read_write(desktop.bus, -1);
            while (DBusMessage* message = dbus_connection_pop_message(desktop.bus)) {
                if (dbus_message_is_method_call(message, service, method)) return message;
                dbus_message_unref(message);
            }
        }
    };
    const std::filesystem::path folder = testing::TempDir();
    Files::Write(folder / "systemd-run", "#!/bin/sh\necho \"$@\" > \"$0.asked\"\n");
    std::filesystem::permissions(folder / "systemd-run", std::filesystem::perms::owner_all);
    enum class End { ClosedByPlayer, Clicked, Told, ToldWhileDesktopHangs };
    for (const End end : {End::ClosedByPlayer, End::Clicked, End::Told, End::ToldWhileDesktopHangs}) {
        const pid_t game = fork();
        if (game == 0) {
            setenv("PATH", (folder.string() + ":" + std::getenv("PATH")).c_str(), 1);
            TurnIntoNotice("Cats & <dogs>");
            _exit(3);
        }
        DBusMessage* call = awaitCall("Notify");
        const char *application, *icon, *title, *text;
        dbus_uint32_t number = 0;
        ASSERT_TRUE(dbus_message_get_args(call, nullptr, DBUS_TYPE_STRING, &application, DBUS_TYPE_UINT32, &number,
                                          DBUS_TYPE_STRING, &icon, DBUS_TYPE_STRING, &title, DBUS_TYPE_STRING, &text,
                                          DBUS_TYPE_INVALID));
        EXPECT_STREQ(title, "Dabbleroo");
        EXPECT_STREQ(text, "Cats &amp; &lt;dogs>");
        int status = -1;
        if (end == End::ToldWhileDesktopHangs) {
            kill(game, SIGTERM);
            EXPECT_EQ(waitpid(game, &status, 0), game);
            EXPECT_TRUE(WIFSIGNALED(status)) << "it has waited until the bus gave up";
            dbus_message_unref(call);
            continue;
        }
        DBusMessage* answer = dbus_message_new_method_return(call);
        number = 7;
        dbus_message_append_args(answer, DBUS_TYPE_UINT32, &number, DBUS_TYPE_INVALID);
        desktop.Send(answer);
        dbus_message_unref(call);
        if (end == End::ClosedByPlayer) {
            const dbus_uint32_t reason = 2;
            DBusMessage* closed = dbus_message_new_signal(path, service, "NotificationClosed");
            dbus_message_append_args(closed, DBUS_TYPE_UINT32, &number, DBUS_TYPE_UINT32, &reason, DBUS_TYPE_INVALID);
            desktop.Send(closed);
        } else if (end == End::Clicked) {
            const char* action = "default";
            DBusMessage* clicked = dbus_message_new_signal(path, service, "ActionInvoked");
            dbus_message_append_args(clicked, DBUS_TYPE_UINT32, &number, DBUS_TYPE_STRING, &action, DBUS_TYPE_INVALID);
            desktop.Send(clicked);
        } else {
            kill(game, SIGTERM);
        }
        dbus_message_unref(awaitCall("CloseNotification"));
        EXPECT_EQ(waitpid(game, &status, 0), game);
        EXPECT_EQ(status, 0);
    }
    const std::string asked = Files::Read(folder / "systemd-run.asked").value_or("");
    EXPECT_TRUE(asked.contains("--open")) << asked;
    EXPECT_TRUE(asked.contains("KillMode=process")) << "a browser would end with the game that has opened it";
}
