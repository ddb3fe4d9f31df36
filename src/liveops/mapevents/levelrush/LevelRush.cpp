#include "liveops/mapevents/LevelRush.h"

#include <algorithm>

#include "base/Lists.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "levels/LevelDatabase.h"
#include "liveops/mapevents/LevelRushSystemBuilder.h"
#include "liveops/mapevents/levelrush/LevelRushMap.h"
#include "platform/L.h"
#include "presentation/ViewTutorials.h"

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
}

LevelRushInstanceCustomData LevelRush::NewFeatureInstanceCustomData(const FeatureData&) {
    LevelRushInstanceCustomData begun;
    begun.StartLevel = services.progression->GetFarthestUnlockedLevelIndex();
    begun.Progress = 0;
    begun.WasExplained = false;
    return begun;
}

void LevelRush::End() {
    if (GetFeatureInstanceCustomData()) DeactivateFeature();
    PresentsChanged.Raise();
}

// Notes the farthest level when the time seems to be over, even if that isn't confirmed. If only the device's clock was
// wrong, the later levels count again.
void LevelRush::FollowTime() {
    FollowProgress();
    auto* data = GetFeatureInstanceCustomData();
    const bool isOver = SecondsLeft() < 1;
    if (!data || isOver == (data->EndLevel >= 0)) return;
    data->EndLevel = isOver ? services.progression->GetFarthestUnlockedLevelIndex() : -1;
    Manager().Save();
    PresentsChanged.Raise();
}

// Whenever the player has won a level, the record says so, for his other devices.
void LevelRush::FollowProgress() {
    auto* data = GetFeatureInstanceCustomData();
    if (!data) return;
    const int farthest = data->EndLevel >= 0 ? data->EndLevel : services.progression->GetFarthestUnlockedLevelIndex();
    const int opened = farthest - data->StartLevel;
    if (std::exchange(data->Progress, opened) != opened) Manager().Save();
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
    const auto* data = GetFeatureInstanceCustomData();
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
    const auto* reward = IsRunning() ? GetReward(index) : nullptr;
    return reward && reward->LevelIndex <= GetFeatureInstanceCustomData()->Progress;
}
bool LevelRush::CanBeEarned(int index) const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && (data->EndLevel < 0 || IsEarned(index));
}
bool LevelRush::IsRewardOnNextLevelToComplete(int index) const {
    return GetLevelIndexFromRewardIndex(index) == services.progression->GetFarthestUnlockedLevelIndex() + 1;
}
bool LevelRush::HasUnclaimedRewards() const { return IsRunning() && IsEarned(NextReward()); }

bool LevelRush::HasPlayerAnyProgress() const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && data->Progress > 0;
}

// It is remembered among the tours that he has seen.
bool LevelRush::IsKnown() const {
    return services.settings->GetSettings<TutorialPersistableState>().HasCompletedTutorial("LevelRush");
}
bool LevelRush::WasExplained() const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && data->WasExplained;
}
void LevelRush::NoteExplained() {
    auto* data = GetFeatureInstanceCustomData();
    if (!data) return;
    services.settings->GetSettings<TutorialPersistableState>().AddCompletedTutorial("LevelRush");
    data->WasExplained = true;
    Manager().Save();
}

std::string LevelRush::PresentId(int index) const {
    return fmt::format("{}/{}", EventId(GetActivatedFeature()), index);
}

// The player may have had some presents on another device, which has ended this rush since then.
int LevelRush::NextReward() const {
    int next = GetFeatureInstanceCustomData()->LatestRewardClaimed + 1;
    while (GetReward(next) && services.inventory->HadPresent(PresentId(next))) ++next;
    return next;
}

std::optional<int> LevelRush::Claim() {
    if (!HasUnclaimedRewards()) return {};
    const int index = GetFeatureInstanceCustomData()->LatestRewardClaimed = NextReward();
    std::vector<ItemAmount> items = ItemPackageExtensions::GetGifts(GetReward(index)->Items);
    services.inventory->AddPresent(PresentId(index), items, "LevelRushReward");
    Manager().Save();
    if (GetUnclaimedRewards().empty())
        End();
    else
        PresentsChanged.Raise();
    return index;
}

// ---- As a live event

// The player's own one begins at a certain level.
std::string LevelRush::EventId(const FeatureInstance& instance) const {
    const std::string id = FeatureTypeHandler::EventId(instance);
    return instance->GetFeatureData().IsLocal()
               ? fmt::format("{}/{}", id, instance->GetCustomInstanceData<LevelRushInstanceCustomData>().StartLevel)
               : id;
}

void LevelRush::GiveWhatWaits() {
    while (HasUnclaimedRewards()) Claim();
}

// The farther device counts, with as many levels as were won in time on either. So whoever began on both sees the
// presents where they were, and what lay behind him on one of them earns him nothing.
void LevelRush::MergeFeatureInstanceStates(LevelRushInstanceCustomData& merged,
                                           const LevelRushInstanceCustomData& current,
                                           const LevelRushInstanceCustomData& cloud) {
    merged.LatestRewardClaimed = std::max(current.LatestRewardClaimed, cloud.LatestRewardClaimed);
    merged.WasExplained = current.WasExplained || cloud.WasExplained;
    merged.Progress = std::max(current.Progress, cloud.Progress);
    const int farthest = std::max(current.StartLevel + current.Progress, cloud.StartLevel + cloud.Progress);
    merged.StartLevel = farthest - merged.Progress;
    if (current.EndLevel >= 0 || cloud.EndLevel >= 0)
        merged.EndLevel = std::max({current.EndLevel, cloud.EndLevel, farthest});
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
    const auto rush = std::make_shared<LevelRush>(
        LevelRush::Services{features, progression, inventory, configuration, settings, account});
    features->RegisterFeatureHandler(rush);
    const auto presents = std::make_shared<LevelRushMapPlugin>(rush, progression, *settings);
    maps->mapPlugins.push_back(presents);
    for (const auto& popup : MakeLevelRushPopups(rush, presents)) popups->RegisterPopupObject(popup);
    return {rush};
}
template BuilderInfo BuilderOf<LevelRushSystemBuilder>();
