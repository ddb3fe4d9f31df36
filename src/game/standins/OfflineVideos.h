#pragma once

#include "ads/IRewardedVideoPresenter.h"
#include "boot/SystemBuilder.h"
#include "levels/IMainProgression.h"

// In place of advertising networks, which can't be reached from here: there are no videos. The helpers beside which one
// would be offered are still sold for coins, but not to somebody who still learns what helps him.
struct OfflineVideosSystem {
    std::shared_ptr<IRewardedVideoPresenter> videos;
};
class OfflineVideosSystemBuilder final : public SystemBuilder<OfflineVideosSystem, IMainProgression> {
public:
    using SystemBuilder::SystemBuilder;
    OfflineVideosSystem Build() override {
        constexpr int firstLevelWithOfferedHelper = 13;
        return {std::make_shared<NoRewardedVideos>([progression = std::get<0>(needed)] {
            return progression->GetFarthestUnlockedLevelHumanNumber() >= firstLevelWithOfferedHelper;
        })};
    }
};
