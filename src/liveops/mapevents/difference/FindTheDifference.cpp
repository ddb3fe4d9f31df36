#include "liveops/mapevents/FindTheDifference.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "inventory/EventRewardView.h"
#include "liveops/SoundRewards.h"
#include "liveops/mapevents/FindTheDifferenceSystemBuilder.h"
#include "liveops/mapevents/difference/FindTheDifferenceMapFlow.h"
#include "liveops/mapevents/difference/Views.h"
#include "map/EventMapButton.h"
#include "platform/L.h"
#include "platform/MapPopup.h"
#include "ui/Dialogs.h"
#include "ui/UIViewManager.h"

// ---- The player's instance

std::string FindTheDifferenceManager::RunningId() const {
    const FeatureInstance instance = GetActivatedFeature();
    return instance ? EventId(instance) : "";
}

std::shared_ptr<const FindTheDifferenceMetaData> FindTheDifferenceManager::GetInstanceMetaData() const {
    const FeatureInstance instance = GetActivatedFeature();
    if (!instance) return nullptr;
    if (!instance->GetFeatureData().IsLocal()) return GetMetaData(instance->GetFeatureData());
    const auto settings = config.Get();
    return {settings, &settings->LocalGameConfig};
}

bool FindTheDifferenceManager::IsShown() const {
    const auto metaData = GetInstanceMetaData();
    return metaData && config.Get()->FeatureEnabled && SecondsLeft() > 0 && !ShouldEnd() && IsPlayable(*metaData);
}
bool FindTheDifferenceManager::HasPrize() const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && data->PuzzlesCompleted && !data->RewardsClaimed;
}
bool FindTheDifferenceManager::ShouldEnd() const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && !HasPrize() &&
           (data->RewardsClaimed || services.inventory->HadPresent(RunningId()) || ShouldDeactivateFeature());
}

// ---- From its start to its prize

// If the planner made a mistake, the event doesn't come.
bool FindTheDifferenceManager::HasSoundRewards(const FindTheDifferenceMetaData& metaData) {
    return std::ranges::all_of(metaData.Rewards, IsSoundReward);
}
bool FindTheDifferenceManager::IsPlayable(const FindTheDifferenceMetaData& metaData) {
    return !metaData.Puzzles.empty() && std::ranges::all_of(metaData.Puzzles, [](const auto& puzzle) {
        return std::isfinite(puzzle.TimeLimitSeconds) && puzzle.TimeLimitSeconds > 0 &&
               FindTheDifferencePuzzle::FindTemplate(puzzle.PuzzleID);
    });
}
bool FindTheDifferenceManager::IsReady(const FindTheDifferenceMetaData& metaData) const {
    return services.progression->GetFarthestUnlockedLevelHumanNumber() >= metaData.RequiredLevel &&
           HasSoundRewards(metaData) && IsPlayable(metaData);
}

bool FindTheDifferenceManager::CanStartLocal() const {
    const auto* ever = GetFeatureTypeCustomData();
    return ever && !ever->HasEverStartedLocalFeature && Manager().CanActivateLocalFeature(*this) &&
           IsReady(config.Get()->LocalGameConfig);
}

bool FindTheDifferenceManager::CanStart() const {
    if (!config.Get()->FeatureEnabled) return false;
    if (CanStartLocal()) return true;
    const auto planned = CanActivateFeature() ? Manager().GetAvailableFeature(*this) : std::nullopt;
    const auto metaData = planned ? GetMetaData(*planned) : nullptr;
    return metaData && IsReady(*metaData);
}

bool FindTheDifferenceManager::Start() {
    if (!CanStart()) return false;
    if (!CanStartLocal()) return ActivateFeature() != nullptr;
    GetFeatureTypeCustomData()->HasEverStartedLocalFeature = true;
    return Manager().ActivateLocalFeature(*this, config.Get()->MaxPlayTimeDurationLocal) != nullptr;
}

void FindTheDifferenceManager::End() {
    if (!RunningId().empty()) DeactivateFeature();
}

void FindTheDifferenceManager::Complete(const std::string& id) {
    if (RunningId() != id || id.empty()) return;
    GetFeatureInstanceCustomData()->PuzzlesCompleted = true;
    Manager().Save();
}

// Gives the prize. That it was given is saved in the same step, so a game that is closed in between can't give it
// twice.
std::optional<std::vector<ItemAmount>> FindTheDifferenceManager::ClaimRewards() {
    const auto metaData = GetInstanceMetaData();
    if (!HasPrize() || !metaData) return std::nullopt;
    std::vector<ItemAmount> rewards = ItemPackageExtensions::GetGifts(metaData->Rewards);
    GetFeatureInstanceCustomData()->RewardsClaimed = true;
    if (!services.inventory->AddPresent(RunningId(), rewards, "Findthedifference")) rewards.clear();
    End();
    return rewards;
}

// ---- What the player sees

Routine FindTheDifferenceManager::Invite() {
    if (!IsShown()) co_return;
    const auto view = UIViewManager::Instance().ShowView<FindTheDifferenceStartView>(GetInstanceMetaData());
    co_yield view.WaitForClose();
    if (view.ClosingNumber() != 1) co_return;
    if (HasPrize()) co_yield ShowPrize();
    if (SecondsLeft() == 0)  // it has ended while he looked at its window
        co_yield DialogViewProvider()
            .ShowMessageBox(L::Get("Find the difference"), L::Get("Time is up!"), L::Get("OK"), {})
            .WaitForClose();
    if (!IsShown() || services.maps->flowStack->IsFlowInStack<FindTheDifferenceMapFlow>()) co_return;
    co_yield services.maps->flowStack->PushAndWait(
        std::make_shared<FindTheDifferenceMapFlow>(shared_from_this(), services.maps->fullScreenManager));
}

Routine FindTheDifferenceManager::ShowPrize() {
    const auto rewards = ClaimRewards();
    if (!rewards || rewards->empty()) co_return;
    co_yield EventRewardView::Show("FindTheDifference/Views/FindTheDifferenceRewardView", *rewards).WaitForClose();
}

std::vector<std::shared_ptr<IMapPopup>> MakeFindTheDifferencePopups(
    const std::shared_ptr<FindTheDifferenceManager>& manager) {
    // Starts the event before the player is asked. He can only put off playing.
    const auto start = [manager](int, MapPopupFlow& flow) {
        if (manager->IsInTheWay() && !manager->HasPrize()) manager->End();
        const auto begin = [manager] { return manager->Start(); };
        if (manager->CanStart()) flow.AddInvitation(ShowIf(begin, [manager] { return manager->Invite(); }), begin);
    };
    const auto givePrize = [manager](int, MapPopupFlow& flow) {
        if (manager->HasPrize()) flow.AddPopup(manager->ShowPrize());
    };
    const auto end = [manager](int, MapPopupFlow& flow) {
        if (manager->ShouldEnd()) flow.AddSilentAction([manager] { manager->End(); });
    };
    return {std::make_shared<MapPopup>("FindTheDifferenceStartPopup", start),
            std::make_shared<MapPopup>("FindTheDifferenceRewardPopup", givePrize),
            std::make_shared<MapPopup>("FindTheDifferenceEndPopup", end)};
}

// ---- As a live event

bool FindTheDifferenceManager::IsSound(const FeatureData& planned) const {
    const auto metaData = GetMetaData(planned);
    if (!IsPlayable(*metaData)) Log::Warning("'{}' waits for its puzzles: see docs/live.md", planned.Id);
    return HasSoundRewards(*metaData);
}

// Settings of older versions can't be used any more. Those of the player's own instance only say that it is local, so
// they stay as they are.
std::optional<Json> FindTheDifferenceManager::UpgradeMetaData(const Json& metaData, int, int) {
    const bool* isLocal = metaData["isLocal"].AsBool();
    return isLocal && *isLocal ? std::optional(metaData) : std::nullopt;
}

void FindTheDifferenceManager::MergeFeatureInstanceStates(FindTheDifferenceInstanceCustomData& merged,
                                                          const FindTheDifferenceInstanceCustomData& current,
                                                          const FindTheDifferenceInstanceCustomData& cloud) {
    merged.PuzzlesCompleted = current.PuzzlesCompleted || cloud.PuzzlesCompleted;
    merged.RewardsClaimed = current.RewardsClaimed || cloud.RewardsClaimed;
}
void FindTheDifferenceManager::MergeFeatureTypeState(FindTheDifferenceCustomData& merged,
                                                     const FindTheDifferenceCustomData& current,
                                                     const FindTheDifferenceCustomData& cloud) {
    merged.HasEverStartedLocalFeature = current.HasEverStartedLocalFeature || cloud.HasEverStartedLocalFeature;
}

FindTheDifferenceSystem FindTheDifferenceSystemBuilder::Build() {
    const auto& [features, progression, inventory, configuration, maps, popups, sideButtons] = needed;
    const auto manager = std::make_shared<FindTheDifferenceManager>(
        FindTheDifferenceManager::Services{features, progression, inventory, configuration, maps});
    features->RegisterFeatureHandler(manager);
    for (const auto& popup : MakeFindTheDifferencePopups(manager)) popups->RegisterPopupObject(popup);
    sideButtons->Register(MakeEventMapButton({.path = "FindTheDifference/Views/FindTheDifferenceMapButton",
                                              .timeLeft = [manager]() -> std::optional<std::string> {
                                                  if (!manager->IsShown()) return {};
                                                  return L::FormatSecondsAsColumnSeparated(manager->SecondsLeft(),
                                                                                           L::Get("Ended"));
                                              },
                                              .open = [manager] { return manager->Invite(); }}));
    return {manager};
}
template BuilderInfo BuilderOf<FindTheDifferenceSystemBuilder>();
