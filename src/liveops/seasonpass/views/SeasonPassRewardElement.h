#pragma once

#include <string>
#include <vector>

#include "engine/animation/ClipAnimation.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "liveops/seasonpass/SeasonPassData.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// What one stage gives in one of the two rows of the track: a card with the item on it, or with a chest where there are
// several. Without a reward there is no card.
class SeasonPassMainViewRewardElement final : public Component {
public:
    struct State {
        SeasonPassRewardsCategoryEnum category = SeasonPassRewardsCategoryEnum::Free;
        const SeasonPassRewardsConfig* stage = nullptr;
        bool canClaim = false, isClaimed = false;
        bool isLocked = false;  // the reward belongs to the pass, which the player hasn't bought
        bool hasEffects = true;
    };
    static void Describe(Description<SeasonPassMainViewRewardElement>& type);

    void Show(const State& state);
    void ClaimReward();  // as its button does
    void ShowAsClaimed();
    Routine AnimateGoldPassUnlock();

    SeasonPassRewardsCategoryEnum Category() const { return category; }
    int Stage() const { return stage; }
    SceneObject& Card() const { return card->Owner(); }

private:
    void CardClicked();
    void ClaimClicked() { ClaimReward(); }
    void ShowContent(const SeasonPassRewards& rewards, int chestTier, bool isClaimed);

    Handle<UISprite> card;
    Handle<UISprite> rewardIcon, singleItemRewardIcon;  // with an amount, and larger for a single one
    Handle<UILabel> rewardAmount;
    Handle<SceneObject> seasonPassRewardsPreview;  // the picture that stands for all rewards of the pass
    Handle<SkeletalAnimation> chest;
    std::vector<std::string> chestSkins;  // by its tier, the lowest first
    Handle<ClipAnimation> lock, bounce;
    Handle<SceneObject> checkMark, claimButton, effects;

    SeasonPassRewardsCategoryEnum category = SeasonPassRewardsCategoryEnum::Free;
    int stage = 0;
    bool canClaim = false, hasBubble = false;
};
