#pragma once

#include <vector>

#include "liveops/seasonpass/model/SeasonPassModel.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// Shows one reward of the season large, with the stage that gives it: of those for which its settings name a
// "spotlightDisplayMode", the next one to be claimed, or else the last one that was.
class SeasonPassSpotlight final : public Component {
public:
    static void Describe(Description<SeasonPassSpotlight>& type);

    // Shows the reward that the settings put into the spotlight. False when there is none.
    bool UpdateSpotlight(const SeasonPassModel& model);

private:
    void UpdateSpotlightVisuals(const SeasonPassRewardsConfig& stage, const SeasonPassItemRewardData& reward,
                                bool isLocked);

    Handle<UISprite> modelPresenter, spotlightStageColor;
    Handle<UILabel> spotlightStageText;
    Handle<SceneObject> spotlightLockIcon;
    std::vector<float> spotlightSizes;  // from ExtraSmall to ExtraLarge
};
