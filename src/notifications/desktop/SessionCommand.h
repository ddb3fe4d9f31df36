#pragma once

#include <cstdlib>
#include <string>
#include <vector>

// Makes a command that has the manager of the player's session (systemd) run a program, so that it outlives the one
// that asked for it. The command is for execvp; no shell reads it.
inline std::vector<std::string> SessionCommand(const std::vector<std::string>& options,
                                               const std::vector<std::string>& program) {
    // Without the property the manager would also end what the program has opened, such as a browser.
    std::vector<std::string> command{"systemd-run", "--user", "--collect", "--quiet", "--property=KillMode=process"};
    // Some desktops don't tell the manager these variables.
    for (const char* name : {"DBUS_SESSION_BUS_ADDRESS", "DISPLAY", "WAYLAND_DISPLAY", "XAUTHORITY", "XDG_DATA_HOME",
                             "LANG", "LANGUAGE", "LC_ALL", "LC_MESSAGES"}) {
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
