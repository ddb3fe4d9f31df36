#include "liveops/mapevents/LevelRush.h"

#include <algorithm>

#include "base/Lists.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "cloud/sync/UserSettingsManager.h"
#include "levels/LevelDatabase.h"
#include "levels/MainProgressionManager.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/mapevents/LevelRushSystemBuilder.h"
#include "liveops/mapevents/levelrush/LevelRushMap.h"
#include "platform/L.h"

// ---- Beginning and end

bool LevelRush::ShouldActivate() const {
    const auto settings = config.Get();
    if (!settings->FeatureEnabled || settings->LevelRushRewards.empty()) return false;
    const int farthest = services.progression->GetFarthestUnlockedLevelIndex();
    return services.progression->GetFarthestUnlockedLevelHumanNumber() >= settings->LevelRequired &&
           farthest + settings->LevelRushRewards.front().LevelIndex <= services.progression->MaxAvailableLevel() &&
           CanActivateFeature();
}

// Whether a rush begins at this level. A gate has the number of the level before it, so gates are left out.
bool LevelRush::HasActivationTriggerForLevel(int unlockedLevelIndex) const {
    const auto settings = config.Get();
    const auto database = services.progression->GetDatabase();
    return settings->FeatureEnabled && settings->UseTriggerLevels && !settings->LevelRushRewards.empty() && database &&
           unlockedLevelIndex >= 0 && database->GetGateIndex(unlockedLevelIndex) < 0 &&
           Contains(settings->TriggerLevels, services.progression->GetHumanNumberFromLevelIndex(unlockedLevelIndex)) &&
           Manager().CanActivateLocalFeature(*this);
}

int LevelRush::LevelToBeginAt(int unlockedLevelIndex) const {
    const int open = services.progression->GetFarthestUnlockedLevelIndex();
    return unlockedLevelIndex >= 0 || lastLocalStart->level == open ? unlockedLevelIndex : open;
}

void LevelRush::Activate(bool isLocal) {
    if (isLocal) {
        Manager().ActivateLocalFeature(*this, config.Get()->MaxPlayTimeDurationLocal);
        lastLocalStart.Set({services.progression->GetFarthestUnlockedLevelIndex()});
    } else {
        ActivateFeature();
    }
    auto* data = GetFeatureInstanceCustomData();
    if (!data) return;
    data->StartLevel = services.progression->GetFarthestUnlockedLevelIndex();
    data->Progress = 0;
    data->WasExplained = false;
    Manager().Save();
}

void LevelRush::End() {
    if (GetFeatureInstanceCustomData()) DeactivateFeature();
    PresentsChanged.Raise();
}

// Notes the farthest level when the time seems to be over, even if that isn't confirmed. If only the device's clock was
// wrong, the later levels count again.
void LevelRush::FollowTime() {
    auto* data = GetFeatureInstanceCustomData();
    const bool isOver = SecondsLeft() < 1;
    if (!data || isOver == (data->EndLevel >= 0)) return;
    data->EndLevel = isOver ? services.progression->GetFarthestUnlockedLevelIndex() : -1;
    Manager().Save();
    PresentsChanged.Raise();
}

// ---- Presents

const LevelRushConfig::Reward* LevelRush::GetReward(int index) const {
    const auto settings = config.Get();
    const auto& rewards = settings->LevelRushRewards;
    return index >= 0 && index < std::ssize(rewards) ? &rewards[static_cast<std::size_t>(index)] : nullptr;
}

std::string LevelRush::GetSkinNameForReward(int index) const {
    if (index == 0) return "Regular";
    return index == 1 || (index == 2 && config.Get()->LevelRushRewards.size() > 3) ? "Silver" : "Gold";
}

int LevelRush::GetLevelIndexFromRewardIndex(int index) const {
    const auto* data = IsRunning() ? GetFeatureInstanceCustomData() : nullptr;
    const auto* reward = GetReward(index);
    return data && reward && data->StartLevel >= 0 ? data->StartLevel + reward->LevelIndex : -1;
}

// Presents behind the last level of the map are left out, because nobody could reach them.
std::vector<int> LevelRush::GetUnclaimedRewards() const {
    std::vector<int> rewards;
    if (!IsRunning()) return rewards;
    for (int index = NextReward(); GetReward(index); ++index) {
        const int level = GetLevelIndexFromRewardIndex(index);
        if (level >= 0 && level <= services.progression->MaxAvailableLevel()) rewards.push_back(index);
    }
    return rewards;
}

bool LevelRush::IsEarned(int index) const {
    const int level = GetLevelIndexFromRewardIndex(index);
    return level >= 0 && services.progression->GetFarthestUnlockedLevelIndex() >= level && CanBeEarned(index);
}
bool LevelRush::CanBeEarned(int index) const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && (data->EndLevel < 0 || GetLevelIndexFromRewardIndex(index) <= data->EndLevel);
}
bool LevelRush::IsRewardOnNextLevelToComplete(int index) const {
    return GetLevelIndexFromRewardIndex(index) == services.progression->GetFarthestUnlockedLevelIndex() + 1;
}
bool LevelRush::HasUnclaimedRewards() const { return IsRunning() && IsEarned(NextReward()); }

bool LevelRush::HasPlayerAnyProgress() const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && services.progression->GetFarthestUnlockedLevelIndex() > data->StartLevel;
}

bool LevelRush::WasExplained() const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && data->WasExplained;
}
void LevelRush::NoteExplained() {
    auto* data = GetFeatureInstanceCustomData();
    if (!data) return;
    data->WasExplained = true;
    Manager().Save();
}

std::optional<int> LevelRush::Claim() {
    if (!HasUnclaimedRewards()) return {};
    const int index = ++GetFeatureInstanceCustomData()->LatestRewardClaimed;
    std::vector<ItemAmount> items = GetReward(index)->Items;
    std::erase_if(items, [](const ItemAmount& item) { return item.Amount < 1; });
    const FeatureInstance instance = GetActivatedFeature();
    const std::string rush =  // each device gives a local one an id of its own
        instance->GetFeatureData().IsLocal()
            ? fmt::format("{}/{}", FeatureType(), GetFeatureInstanceCustomData()->StartLevel)
            : instance->Id();
    const bool isGiven = services.inventory->AddPresent(fmt::format("{}/{}", rush, index), items, "LevelRushReward");
    Manager().Save();
    if (GetUnclaimedRewards().empty())
        End();
    else
        PresentsChanged.Raise();
    return isGiven ? std::optional(index) : std::nullopt;
}

// ---- As a live event

void LevelRush::GiveWhatWaits() {
    while (HasUnclaimedRewards()) Claim();
}

// The presents stay where the player first saw them, on whichever device that was.
void LevelRush::MergeFeatureInstanceStates(LevelRushInstanceCustomData& merged,
                                           const LevelRushInstanceCustomData& current,
                                           const LevelRushInstanceCustomData& cloud) {
    merged.LatestRewardClaimed = std::max(current.LatestRewardClaimed, cloud.LatestRewardClaimed);
    merged.Progress = std::max(current.Progress, cloud.Progress);
    merged.EndLevel = std::max(current.EndLevel, cloud.EndLevel);
    if (current.EndLevel < 0 && cloud.EndLevel >= 0)  // the player may have come farther here before the end
        merged.EndLevel = std::max(merged.EndLevel, services.progression->GetFarthestUnlockedLevelIndex());
    merged.WasExplained = current.WasExplained || cloud.WasExplained;
    merged.StartLevel = current.StartLevel < 0 || cloud.StartLevel < 0 ? std::max(current.StartLevel, cloud.StartLevel)
                                                                       : std::min(current.StartLevel, cloud.StartLevel);
}

std::string LevelRush::GetNotificationText(TimeSpan left, const FeatureInstance&) const {
    const std::string text =
        Text::Fill(L::Get("Time to get going! You only have {0} hours left to complete the Level Rush!"),
                   {Text::OfNumber(left.TotalHours())});
    const std::string name = services.account ? services.account->GetFirstName() : "";
    return name.empty() ? text : Text::Fill(L::Get("Hi {0}."), {name}) + " " + text;
}

LevelRushSystem LevelRushSystemBuilder::Build() {
    const auto& [features, maps, progression, popups, configuration, inventory, account, settings] = needed;
    const auto rush =
        std::make_shared<LevelRush>(LevelRush::Services{features, progression, inventory, configuration, account});
    features->RegisterFeatureHandler(rush);
    // When a rush is joined, it asks how far the player has come on this device.
    UserSettingsManager::Instance()
        .AddMergeDependency<MainProgressionManager::PersistableState, FeatureManagerPersistableState>();
    const auto presents = std::make_shared<LevelRushMapPlugin>(rush, progression, *settings);
    maps->mapPlugins.push_back(presents);
    for (const auto& popup : MakeLevelRushPopups(rush, presents)) popups->RegisterPopupObject(popup);
    return {rush};
}
template BuilderInfo BuilderOf<LevelRushSystemBuilder>();
