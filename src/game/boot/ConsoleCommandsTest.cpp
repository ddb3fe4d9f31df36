#include "game/boot/ConsoleCommands.h"

#include <gtest/gtest.h>

#include <set>

#include "base/Log.h"
#include "platform/SystemInfo.h"
#include "runtime/VantrelLogger.h"

TEST(ConsoleCommands, AreFoundByTheirNamesAndAnswerInTheLog) {
    SystemInfoHelper::SetFacts({.model = "a desk"});
    const auto transport = std::make_shared<VantrelLogger::EngineDebugTransport>();
    const VantrelLogger::Level level = VantrelLogger::LogLevel();
    VantrelLogger::AddTransport(transport);
    VantrelLogger::SetLogLevel(VantrelLogger::Level::Debug);
    Log::Capture log;
    std::set<std::string> names;
    for (const ConsoleCommand& command : CollectConsoleCommands()) {
        EXPECT_TRUE(names.insert(command.context + "." + command.name).second) << command.name;
        if (command.context == "SystemInfoHelper") command.run({});
    }
    EXPECT_TRUE(names.contains("Reflection.ExecuteMethod"));
    EXPECT_NE(log.Text().find("Model=a desk"), std::string::npos) << log.Text();
    VantrelLogger::RemoveTransport(transport);
    VantrelLogger::SetLogLevel(level);
    SystemInfoHelper::SetFacts({});
}
