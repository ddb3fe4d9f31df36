// The game as tests start it.
#pragma once

#include "boot/FlowStack.h"
#include "engine/app/Application.h"
#include "game/LevelHand.h"
#include "game/boot/Boot.h"
#include "map/MainMapFlow.h"
#include "runtime/Files.h"

// Whole, but without a screen to play on, so that nothing holds requests back.
struct QuietBoot final : Boot {
    using Boot::Boot;
    struct Nothing final : IFlow {
        Routine Run() override {
            for (;;) co_yield NextFrame{};
        }
        void OnExit() override {}
    };
    std::shared_ptr<IFlow> CreateFirstFlow() const override { return std::make_shared<Nothing>(); }
};

// Without title and story.
struct MapBoot final : Boot {
    using Boot::Boot;
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        return std::make_shared<MainMapFlow>(GetMainMapServices());
    }
};

// Plays the lines as a player would; engine/app/Script.h has all commands. False when something isn't as they expect.
inline bool PlayScript(Application& application, const std::string& lines) {
    const auto file = application.DataFolder() / "script";
    Files::Write(file, lines);
    return Script(file, LevelCommands()).Run(application);
}
