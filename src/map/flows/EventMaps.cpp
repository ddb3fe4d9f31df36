#include "map/EventMaps.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "engine/assets/Resources.h"
#include "levels/LevelDatabaseCollection.h"
#include "map/MapDot.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

// ---- What lies over the map

void EventMapButtonsView::Describe(Description<EventMapButtonsView>& type) {
    type.Extends<UIView>()
        .Field("timeLeftLabel", &EventMapButtonsView::timeLeftLabel)
        .Message("ExitButtonClicked", &EventMapButtonsView::ExitButtonClicked);
}

void EventMapButtonsView::Update() {
    if (timeLeftLabel && TimeLeft) timeLeftLabel->SetText(TimeLeft());
}

// ---- The map

EventMapFlow::EventMapFlow(MapIdentifier map, std::shared_ptr<MapFacade> newFacade) : MapFlow(map, newFacade) {
    chestTapped = MapContent().DotClicked.Subscribe([this](MapDotBase& dot) {
        if (dynamic_cast<ChestDot*>(&dot) && IsMapIdle() && IsRunning()) ChestTapped();
    });
}

std::optional<CloudUser> EventMapFlow::GetMe() const {
    const auto account = ManagerRepository::Find<IAccount>();
    return account ? account->GetCloudUser() : std::nullopt;
}

Routine EventMapFlow::ScreenAcquired() {
    auto& databases = LevelDatabaseCollection::Instance();
    databases.UpdateLevelDatabasesIfAvailable();
    databases.UnloadAllLevels();
    return MapFlow::ScreenAcquired();
}

Routine EventMapFlow::AfterScreenAcquired() {
    buttons = &Resources::Clone(ButtonsTemplate()).Need<EventMapButtonsView>();
    buttons->TimeLeft = [this] { return TimeLeftAsText(); };
    exitClicked = buttons->ExitClicked.Subscribe([this] {
        if (IsMapIdle()) EndThisFlow();
    });
    if (const auto settings = ManagerRepository::Find<IUserSettings>())
        settingsSynced = settings->settingsSynced.Subscribe([this] {
            if (IsMapIdle())
                RunPostPlayFlowSequence();
            else if (!IsRunning() || MapContent().Avatars().AnyAvatarsNeedMoving())
                ScreenReady();  // if the view before a level is open, this is shown when the player closes that
        });
    UIViewManager::Instance().ShowViewInstance(*buttons);
    return {};
}

void EventMapFlow::AfterScreenLost() {
    settingsSynced = {};
    exitClicked = {};
    if (buttons) buttons->Close(0);
    buttons = nullptr;
}

std::shared_ptr<IFlow> EventMapFlow::CreateFlowForDot(int dotIndex) {
    if (IsRunning()) return CreatePlayFlow(dotIndex);
    EndThisFlow();
    return nullptr;
}

Routine EventMapFlow::PostPlayFlowSequence(int dotToOpen) {
    if (IsRunning())
        co_yield PlayOut(dotToOpen);
    else
        EndThisFlow();
}

Routine EventMapFlow::AnimateProgress() {
    if (!MapContent().Avatars().AnyAvatarsNeedMoving()) co_return;
    co_yield AnimateAvatarProgressIfAny();
    MapContent().Refresh();
}

// ---- Its levels

std::string EventPlayFlow::GetLevelDescriptionForEndUser() const {
    return Text::Fill(L::Get("Level {0}"), {level.DisplayName()});
}

Routine EventPlayFlow::Run() {
    const auto self = shared_from_this();
    co_yield ::OnExit{[this] { playFlow = nullptr; }};  // the level's flow holds this one, so let go of it
    playFlow = ManagerRepository::Get<IPlayFlowFactory>()->CreateCorePlayFlow(level, self);
    playFlow->LevelStartedHook.Register([this](std::shared_ptr<ILevelAttempt>) -> Routine {
        Started();
        return {};
    });
    const Subscription won = playFlow->LevelWon.Subscribe(
        [this](const std::shared_ptr<ILevelAttempt>& attempt) { Ended(Outcome::Won, *attempt); });
    playFlow->LevelEndedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) -> Routine {
        if (!attempt->Completed()) Ended(attempt->DidPlayAndFail() ? Outcome::Lost : Outcome::Left, *attempt);
        return ShowEnd(attempt);
    });
    co_yield playFlow;
    co_yield AfterLevels(playFlow->FinalLevelAttempt());
}
