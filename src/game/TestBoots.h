// The game as tests start it.
#pragma once

#include "boot/FlowStack.h"
#include "game/boot/Boot.h"
#include "map/MainMapFlow.h"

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
