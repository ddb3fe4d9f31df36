#pragma once

#include "liveops/seasonpass/views/SeasonPassProgressionBar.h"
#include "liveops/seasonpass/views/SeasonPassRewardElement.h"
#include "ui/Instantiator.h"

// A stage of the track: its badge between its two rewards. Before the next one to be reached hangs a rope with a lock,
// and there stands how many points are missing.
class SeasonPassMainViewColumnTemplate final : public Component {
public:
    static void Describe(Description<SeasonPassMainViewColumnTemplate>& type);

    // `progress` is that towards the next stage, and null for all other stages.
    void ShowStage(int position, const SeasonPassRewardsConfig& stage, bool isReached, bool isLast,
                   const SeasonPassStageProgress* progress);
    SeasonPassMainViewRewardElement& Reward(SeasonPassRewardsCategoryEnum category) const {
        const auto& reward = category == SeasonPassRewardsCategoryEnum::Free ? freePassReward : seasonPassReward;
        return *reward->GetInstance<SeasonPassMainViewRewardElement>();
    }

private:
    void ProgressBarClicked();

    Handle<UIInstantiator> seasonPassReward, freePassReward;
    Handle<UISprite> stageIcon, line;  // the helm, and the line that leads to it
    Handle<UILabel> stageLabel;
    Handle<SceneObject> stageGiftIcon, lockDivider;
    Handle<SceneObject> scrim, beyond;  // over what isn't reached: the stage, and all to the right of the last one
    Handle<SeasonPassProgressionBar> seasonPassProgressionBar;  // in the divider
};
