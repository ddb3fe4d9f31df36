// Commands for developers. The released game has no console: only scripts run them.
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "boot/SystemBuilder.h"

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

struct OnDeviceConsoleSystem {
    std::shared_ptr<IRuntimeConsole> runtimeConsole;
};
class OnDeviceConsoleSystemBuilder final : public SystemBuilder<OnDeviceConsoleSystem> {
public:
    using SystemBuilder::SystemBuilder;
    OnDeviceConsoleSystem Build() override { return {std::make_shared<NullRuntimeConsole>()}; }
};
