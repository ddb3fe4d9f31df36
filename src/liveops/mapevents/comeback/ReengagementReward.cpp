#include "liveops/mapevents/ReengagementReward.h"

#include <algorithm>

#include "boot/BuilderOf.h"
#include "inventory/RewardView.h"
#include "liveops/mapevents/ReengagementRewardSystemBuilder.h"
#include "liveops/mapevents/comeback/ReengagementViews.h"
#include "map/MainMapFlow.h"
#include "platform/L.h"
#include "platform/MapPopup.h"
#include "ui/UIViewManager.h"

void ReengagementRewardManager::PersistableState::MergeFromOther(const PersistableState& newest,
                                                                 const PersistableState*) {
    LastDateVisitedMap = std::max(LastDateVisitedMap, newest.LastDateVisitedMap);
    LevelIndex = std::max(LevelIndex, newest.LevelIndex);
    IsPopupShown = IsPopupShown || newest.IsPopupShown;
}

// Whether additional balls wait in this level. They don't once the level was won, on whichever device.
bool ReengagementRewardManager::IsActiveOnLevel(int mainLevelIndex) const {
    const PersistableState& state = State();
    return state.IsPopupShown && state.LevelIndex == mainLevelIndex &&
           !LevelProxy("Main", {mainLevelIndex}).IsCompleted();
}

bool ReengagementRewardManager::IsDue() const {
    const int days = config.Get()->DaysAwayRequired;
    const PersistableState& state = State();
    return days > 0 && !IsActiveOnLevel(state.LevelIndex) && state.LastDateVisitedMap != DateHelper::DefaultTime() &&
           (services.clock->UtcNow() - state.LastDateVisitedMap).TotalDays() >= days;
}

bool ReengagementRewardManager::VisitMap() {
    if (IsDue())
        return services.player->IsUpToDate() &&
               services.features->IsDeviceTimeRight();  // this visit is stored together with the gift
    const DateTime now = services.clock->UtcNow();
    // A clock that may be behind would make the player seem to have been away when it is right again.
    if (now < State().LastDateVisitedMap && !services.features->IsDeviceTimeRight()) return false;
    State().LastDateVisitedMap = now;
    services.settings->SaveLocalSettings();
    return false;
}

bool ReengagementRewardManager::IsLevelWaiting() const {
    const LevelProxy level = services.progression->GetFarthestUnlockedLevelProxy();
    return !services.gates->PlayerOnGate() && level.IsValid() && !level.IsCompleted();
}

ReengagementRewardManager::Gift ReengagementRewardManager::Give() {
    Gift gift{.items = ItemPackageExtensions::GetGifts(config.Get()->Items),
              .hasOpenedGate = services.gates->PlayerOnGate(),
              .hasMoreBalls = IsLevelWaiting()};
    // The player's other devices know the same last visit, and may welcome him as well. With this id the gift counts
    // once.
    const std::string id = fmt::format("comeback/{}", State().LastDateVisitedMap.ticks);
    State() = {.LastDateVisitedMap = services.clock->UtcNow(),
               .LevelIndex = gift.hasMoreBalls ? services.progression->GetFarthestUnlockedLevelIndex() : -1,
               .IsPopupShown = gift.hasMoreBalls};
    if (!services.inventory->AddPresent(id, gift.items, "ReengagementReward")) gift.items.clear();
    if (gift.hasOpenedGate) {
        services.gates->UnlockGate();
        for (const ItemAmount& item : services.gates->TakeNewRewards()) gift.items.push_back(item);
    }
    services.settings->SaveLocalSettings();
    Activated.Raise();
    return gift;
}

Routine ReengagementRewardManager::Welcome() {
    if (!IsDue()) co_return;  // another device was quicker
    UIViewManager& views = UIViewManager::Instance();
    if (services.gates->PlayerOnGate())
        co_yield views.ShowView<ReengagementRewardsGateView>().WaitForClose();
    else if (IsLevelWaiting())
        co_yield views.ShowView<ReengagementRewardsView>().WaitForClose();
    if (!IsDue()) co_return;   // it has welcomed him meanwhile
    const Gift gift = Give();  // only now, since the map shows it at once
    if (!gift.items.empty())
        co_yield views.ShowView<RewardView>(RewardView::Input{L::Get("Welcome back!"), gift.items}).WaitForClose();
    const auto map = services.flows->Find<MainMapFlow>();
    if (!gift.hasOpenedGate || !map) co_return;
    co_yield map->AnimateAvatarProgressIfAny();
    map->MapContent().Refresh();
}

ReengagementRewardSystem ReengagementRewardSystemBuilder::Build() {
    const auto& [progression, inventory, gates, settings, configuration, flows, player, features, popups] = needed;
    const auto manager = std::make_shared<ReengagementRewardManager>(ReengagementRewardManager::Services{
        progression, inventory, gates, settings, configuration, flows, player, features});
    popups->RegisterPopupObject(
        std::make_shared<MapPopup>("ReengagementRewardPopup", [manager](int, MapPopupFlow& flow) {
            if (manager->VisitMap()) flow.AddPopup(manager->Welcome());
        }));
    return {manager, manager};
}
template BuilderInfo BuilderOf<ReengagementRewardSystemBuilder>();
