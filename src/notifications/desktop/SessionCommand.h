#pragma once

#include <cstdlib>
#include <string>
#include <vector>

// Has the manager of the player's session (systemd) run a program, so that it belongs to nobody else and outlives who
// asked for it. The command is for execvp; no shell reads it.
inline std::vector<std::string> SessionCommand(const std::vector<std::string>& options,
                                               const std::vector<std::string>& program) {
    std::vector<std::string> command{"systemd-run", "--user", "--collect", "--quiet"};
    // Not every desktop tells the manager where it is.
    for (const char* name : {"DBUS_SESSION_BUS_ADDRESS", "DISPLAY", "WAYLAND_DISPLAY", "XAUTHORITY", "XDG_DATA_HOME",
                             "LANG", "LANGUAGE"}) {
        if (const char* value = std::getenv(name)) command.push_back(std::string("--setenv=") + name + "=" + value);
    }
    command.insert(command.end(), options.begin(), options.end());
    for (const std::string& part : program) {
        std::string& plain = command.emplace_back();
        // A single $ would begin a variable.
        for (const char letter : part) plain += letter == '$' ? "$$" : std::string(1, letter);
    }
    return command;
}
