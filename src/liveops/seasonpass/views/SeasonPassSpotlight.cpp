#include "liveops/seasonpass/views/SeasonPassSpotlight.h"

#include <algorithm>
#include <ranges>

#include "inventory/InventoryManager.h"
#include "liveops/seasonpass/views/SeasonPassBadge.h"

using enum SeasonPassRewardsCategoryEnum;

void SeasonPassSpotlight::Describe(Description<SeasonPassSpotlight>& type) {
    type.Extends<Component>()
        .Field("modelPresenter", &SeasonPassSpotlight::modelPresenter)
        .Field("spotlightStageColor", &SeasonPassSpotlight::spotlightStageColor)
        .Field("spotlightStageText", &SeasonPassSpotlight::spotlightStageText)
        .Field("spotlightLockIcon", &SeasonPassSpotlight::spotlightLockIcon)
        .Field("spotlightSizes", &SeasonPassSpotlight::spotlightSizes);
}

bool SeasonPassSpotlight::UpdateSpotlight(const SeasonPassModel& model) {
    const auto season = model.handler->GetFeatureInstanceMetaData();
    const bool isOpen = model.progression->HasPurchasedSeasonPass() || (season && !season->HasPremiumRewards());
    const auto show = [&](const SeasonPassRewardsConfig& stage, bool isClaimed) {
        for (const auto category : {Premium, Free}) {
            // Players without the pass see only its rewards, so that they know what it brings.
            if (category == Free && !isOpen) continue;
            const SeasonPassRewards& rewards = stage.Rewards(category);
            const auto promoted = std::ranges::find_if(rewards, [](const SeasonPassItemRewardData& reward) {
                return reward.SpotlightDisplayMode != SeasonPassSpotlightDisplayMode::DontShow;
            });
            if (promoted == rewards.end() || model.progression->HasCollected(category, stage.Stage) != isClaimed)
                continue;
            UpdateSpotlightVisuals(stage, *promoted, !isOpen);
            spotlightStageText->SetText(std::to_string(season->PositionOf(stage)));
            model.specialRewards->LoadAndShowSpecialReward(&modelPresenter->Owner(), promoted->SpecialItemId);
            return true;
        }
        return false;
    };
    return season && (std::ranges::any_of(season->Rewards, [&](const auto& stage) { return show(stage, false); }) ||
                      std::ranges::any_of(std::views::reverse(season->Rewards),
                                          [&](const auto& stage) { return show(stage, true); }));
}

void SeasonPassSpotlight::UpdateSpotlightVisuals(const SeasonPassRewardsConfig& stage,
                                                 const SeasonPassItemRewardData& reward, bool isLocked) {
    const int last = static_cast<int>(spotlightSizes.size()) - 1;
    const float size = spotlightSizes.at(
        static_cast<std::size_t>(std::clamp(static_cast<int>(reward.SpotlightDisplayMode) - 1, 0, last)));
    auto& place = modelPresenter->Owner().Need<UIElement>();
    place.SetSizeAndDoLayout(vec2(size));
    place.SetLocalPosition({place.LocalPosition().x, size / 2});  // puts the reward's foot at the lower edge
    modelPresenter->SetEnabled(reward.SpecialItemId.empty());
    if (reward.SpecialItemId.empty())
        InventoryDisplayHelper(InventoryManager::Instance())
            .SetSpriteForItem(*modelPresenter, InventoryItem(reward.ItemId));
    spotlightStageColor->SetSpriteName(SeasonPassBadgeSprite(stage.StageBadge));
    spotlightLockIcon->SetActive(isLocked);
}
