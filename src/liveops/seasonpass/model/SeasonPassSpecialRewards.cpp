#include "liveops/seasonpass/SeasonPassSpecialRewards.h"

#include <algorithm>

#include "base/Text.h"

void SeasonPassSpecialRewardsRegistry::RegistrySpecialReward(
    std::shared_ptr<ISeasonPassSpecialRewardProvider> provider) {
    providers.push_back(std::move(provider));
    std::ranges::stable_sort(providers, std::greater(), [](const auto& one) { return one->GetPriority(); });
}

bool SeasonPassSpecialRewardsRegistry::IsRewardPreviewItem(std::string_view rewardId) {
    return Text::ToLower(rewardId) == "seasonpassrewardspreview";
}

std::shared_ptr<ISeasonPassSpecialRewardProvider> SeasonPassSpecialRewardsRegistry::Find(
    std::string_view rewardId) const {
    const auto found = std::ranges::find_if(
        providers, [&](const auto& provider) { return provider->DoesSpecialRewardExists(rewardId); });
    return found == providers.end() ? nullptr : *found;
}
std::string SeasonPassSpecialRewardsRegistry::GetLocalizedPrizeNameForReward(std::string_view rewardId) const {
    const auto provider = Find(rewardId);
    return provider ? provider->GetLocalizedPrizeNameForReward(rewardId) : "";
}
std::string SeasonPassSpecialRewardsRegistry::GetCategory(std::string_view rewardId) const {
    const auto provider = Find(rewardId);
    return provider ? provider->GetCategory(rewardId) : "";
}
void SeasonPassSpecialRewardsRegistry::LoadAndShowSpecialReward(SceneObject* presenter,
                                                                std::string_view rewardId) const {
    const auto provider = Find(rewardId);
    if (presenter && provider) provider->LoadAndDisplaySpecialReward(*presenter, rewardId);
}
