// Commands for developers. The released game has no console: only scripts run them.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

struct ConsoleCommand {
    std::string context, name, description;  // "Reflection", "ExecuteMethod"; some have no context
    std::function<void(std::span<const std::string> arguments)> run;
};

class IRuntimeConsole {
public:
    virtual ~IRuntimeConsole() = default;
    virtual void RegisterCommands(std::vector<ConsoleCommand> commands) = 0;
};
class NullRuntimeConsole final : public IRuntimeConsole {
public:
    void RegisterCommands(std::vector<ConsoleCommand>) override {}
};

// Makes an object of a described class and sends it a message without arguments. Throws when there is no such class, or
// it doesn't know the message. For development builds only: it runs whatever it is told.
ConsoleCommand ExecuteMethodCommand();
// Tells the log what the profiler has measured.
ConsoleCommand LogSamplesCommand();
