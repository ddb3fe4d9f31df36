#include "game/boot/ConsoleCommands.h"

#include <gtest/gtest.h>

#include <set>

#include "base/Log.h"
#include "boot/FullScreenManager.h"
#include "boot/ManagerRepository.h"
#include "engine/scene/Scene.h"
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

TEST(ConsoleCommands, ASecondChangeOfTheScreenEndsTheFirst) {
    struct Transition final : IFullScreenTransition {
        Routine TransitionOut() override {
            for (int i = 0; i < 5; ++i) co_yield NextFrame{};
        }
        Routine TransitionIn() override { return {}; }
        void FullyOut() override { ++changes; }
        int changes = 0;
    };
    Scene scene;
    ManagerRepository repository;
    const auto transition = std::make_shared<Transition>();
    repository.Register<IFullScreenManager>(std::make_shared<FullScreenManager>(transition));
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(RunConsoleCommand("FullScreenManager.ChangeToSameScreen"));
        scene.Frame();
    }
    for (int i = 0; i < 10; ++i) scene.Frame();
    EXPECT_EQ(transition->changes, 1);
}
