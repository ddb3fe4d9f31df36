#pragma once

#include "platform/ConfigProvider.h"

// Which waits of a level the player may cut short.
struct PlayerSkipConfig {
    bool SkipAftermath = false;  // a tap makes it quick
    bool SkipShieldBooster = false, SkipSuperAimBooster = false, SkipTripleQueueBooster = false,
         SkipFinalPowerBooster = false, SkipRainbowBooster = false;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"PlayerSkipConfig"})
            .Json("SkipAftermath", &PlayerSkipConfig::SkipAftermath)
            .Json("SkipShieldBooster", &PlayerSkipConfig::SkipShieldBooster)
            .Json("SkipSuperAimBooster", &PlayerSkipConfig::SkipSuperAimBooster)
            .Json("SkipTripleQueueBooster", &PlayerSkipConfig::SkipTripleQueueBooster)
            .Json("SkipFinalPowerBooster", &PlayerSkipConfig::SkipFinalPowerBooster)
            .Json("SkipRainbowBooster", &PlayerSkipConfig::SkipRainbowBooster);
    }
};
