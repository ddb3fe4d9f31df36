#include <gtest/gtest.h>

#include "liveops/seasonpass/SeasonPassData.h"

// Settings come from outside: nothing may be taken away, and each stage has to be reached after the one before.
TEST(SeasonPassSettings, MustBeSoundForASeasonToBegin) {
    const auto sound = [](std::vector<SeasonPassRewardsConfig> stages) {
        SeasonPassMetadata season;
        season.SeasonId = "spring";
        season.Rewards = std::move(stages);
        return season.IsSound();
    };
    EXPECT_TRUE(sound({{.Stage = 1, .Points = 0}, {.Stage = 2, .Points = 100}}));
    EXPECT_FALSE(sound({}));
    EXPECT_FALSE(sound({{.Stage = 0, .Points = 0}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 50}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0}, {.Stage = 3, .Points = 100}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0}, {.Stage = 2, .Points = 0}}));
    EXPECT_FALSE(sound({{.Stage = 1, .Points = 0, .FreeRewards = {{.ItemId = "Coin"}}}})) << "no amount is -1";
}
