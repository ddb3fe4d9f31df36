#include "map/hud/MainMapButtonsView.h"

#include <algorithm>

#include "accounts/AppRequests.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/IAccount.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabase.h"
#include "lobby/Achievements.h"
#include "lobby/AchievementsViews.h"
#include "map/EventEntrance.h"
#include "map/hud/EventsView.h"
#include "map/hud/SettingsView.h"
#include "map/hud/inbox/InboxView.h"
#include "map/start/IntroView.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/UIViewManager.h"

namespace {

constexpr float secondsBetweenUpdates = 10;
// How many updates pass between two looks for letters.
constexpr int fewestUpdatesBetweenLooks = 1, mostUpdatesBetweenLooks = 32;

// Shows a button, or hides it when it has nothing to lead to.
void ShowButton(Handle<UIInstantiator> place, bool isShown, const std::string& badge) {
    if (!place) return;
    place->Owner().SetActive(isShown);
    if (auto* button = place->GetInstance<ButtonWithBadge>()) button->SetBadgeText(badge);
}
void ShowButton(Handle<UIInstantiator> place, bool isShown, int badge) {
    ShowButton(place, isShown, badge > 0 ? std::to_string(badge) : std::string());
}

}  // namespace

void MainMapButtonsView::Describe(Description<MainMapButtonsView>& type) {
    type.Extends<UIView>()
        .Field("nextLevel", &MainMapButtonsView::nextLevel)
        .Field("stars", &MainMapButtonsView::stars)
        .Field("buttonsArea", &MainMapButtonsView::buttonsArea)
        .Field("achievementsButton", &MainMapButtonsView::achievementsButton)
        .Field("inboxButton", &MainMapButtonsView::inboxButton)
        .Field("eventsButton", &MainMapButtonsView::eventsButton)
        .Message("ClickedPlay", &MainMapButtonsView::ClickedPlay)
        .Message("ClickedSettings", &MainMapButtonsView::ClickedSettings)
        .Message("ClickedAchievements", &MainMapButtonsView::ClickedAchievements)
        .Message("ClickedInbox", &MainMapButtonsView::ClickedInbox)
        .Message("ClickedEvents", &MainMapButtonsView::ClickedEvents);
}

void MainMapButtonsView::Enabled() {
    for (SideMapButton* button : buttonsArea->Owner().GetAllInTree<SideMapButton>(true))
        buttonsArea->InitButton(*button);
    buttonsArea->Init();
    badges->Start(KeepButtonsUpToDate());
    if (const auto letters = ManagerRepository::Find<IAppRequestRepository>())
        lettersUpdated = letters->AppRequestsUpdated.Subscribe([this] {
            updatesBetweenLooks = fewestUpdatesBetweenLooks;
            UpdateButtons();
        });
}

void MainMapButtonsView::ViewGotFocus() {
    updatesBetweenLooks = fewestUpdatesBetweenLooks;  // the player may be waiting for a letter
    UpdateButtons();
    GotFocus.Raise();
}

// The back key asks whether to quit. In full screen there is no other way to do so.
void MainMapButtonsView::Update() {
    if (UIViewManager::Instance().IsEscapeKeyDownAndAvailable(Owner().Layer()))
        FiberCtrl::Pool().Run(IntroView::AskToQuit());
}

Routine MainMapButtonsView::KeepButtonsUpToDate() {
    for (int updates = mostUpdatesBetweenLooks;; ++updates) {
        const auto letters = ManagerRepository::Find<IAppRequestRepository>();
        if (letters && updates >= updatesBetweenLooks) {
            letters->LookForNew();
            updates = 0;
            // While no letters come and the player does nothing else, the pause before the next look gets longer.
            updatesBetweenLooks = std::min(2 * updatesBetweenLooks, mostUpdatesBetweenLooks);
        }
        UpdateButtons();
        co_yield FiberHelper::Wait(secondsBetweenUpdates);
    }
}

void MainMapButtonsView::ShowStars() {
    const auto progression = ManagerRepository::Find<IMainProgression>();
    if (!progression) return;
    int count = 0;
    const int farthest = progression->GetFarthestCompletedLevelIndex();  // each answer counts along the whole map
    for (int entry = 0; entry <= farthest; ++entry) {
        if (progression->GetDatabase()->GetGateIndex(entry) < 0) count += progression->GetNumberOfStarsInLevel(entry);
    }
    stars->SetText(L::FormatNumber(count));
}

void MainMapButtonsView::UpdateButtons() {
    ShowStars();
    const bool hasAchievements = ManagerRepository::Has<IAchievementsManager>();
    ShowButton(achievementsButton, hasAchievements,
               hasAchievements ? ManagerRepository::Get<IAchievementsManager>()->GetTotalUnclaimedAchievements() : 0);
    const bool hasFriends = ManagerRepository::Has<IAppRequestRepository>() &&
                            ManagerRepository::Get<IAccount>()->IsLoggedInToPlatform("facebook");
    ShowButton(
        inboxButton, hasFriends,
        hasFriends ? static_cast<int>(ManagerRepository::Get<IAppRequestRepository>()->GetAllAppRequests().size()) : 0);
    const auto events = ManagerRepository::Find<EventEntrances>();
    const bool hasEvents = events && !events->all.empty();
    ShowButton(eventsButton, hasEvents,
               hasEvents && std::ranges::any_of(events->all, &IEventEntrance::WantsAttention) ? "!" : std::string());
}

void MainMapButtonsView::ClickedSettings() { UIViewManager::Instance().ShowView<SettingsView>(); }
void MainMapButtonsView::ClickedAchievements() { UIViewManager::Instance().ShowView<AchievementsView>(); }
void MainMapButtonsView::ClickedInbox() { UIViewManager::Instance().ShowView<InboxView>(); }
void MainMapButtonsView::ClickedEvents() { UIViewManager::Instance().ShowView<EventsView>(); }
