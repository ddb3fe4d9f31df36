#pragma once

#include "boot/FlowStack.h"
#include "game/boot/Boot.h"

// For tests: the whole game without a screen to play on, so that nothing holds requests back.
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
