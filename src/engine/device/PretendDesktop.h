#pragma once

#include <dbus/dbus.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <stdexcept>

// For tests: a session's bus of their own, and a connection on which they play its programs.
struct PretendDesktop {
    PretendDesktop() {
        std::FILE* daemon = popen("exec dbus-daemon --session --fork --print-address=1 --print-pid=1", "r");
        char address[512]{};
        if (!std::fgets(address, sizeof address, daemon) || std::fscanf(daemon, "%d", &process) != 1)
            throw std::runtime_error("these tests need dbus-daemon");
        pclose(daemon);
        *std::strchr(address, '\n') = 0;
        dbus_shutdown();  // it remembers the bus that earlier tests have looked for
        setenv("DBUS_SESSION_BUS_ADDRESS", address, 1);
        bus = dbus_bus_get_private(DBUS_BUS_SESSION, nullptr);
        dbus_connection_set_exit_on_disconnect(bus, false);
    }
    ~PretendDesktop() {
        dbus_connection_close(bus);
        dbus_connection_unref(bus);
        End();
        unsetenv("DBUS_SESSION_BUS_ADDRESS");
    }
    PretendDesktop(const PretendDesktop&) = delete;
    PretendDesktop& operator=(const PretendDesktop&) = delete;

    void Send(DBusMessage* message) {
        dbus_connection_send(bus, message, nullptr);
        dbus_connection_flush(bus);
        dbus_message_unref(message);
    }
    void End() const { kill(process, SIGTERM); }

    DBusConnection* bus = nullptr;

private:
    int process = 0;
};
