#include "map/MainMapFlow.h"

#include <set>

#include "base/Lists.h"
#include "base/Text.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "engine/assets/Resources.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/MainProgressionManager.h"
#include "map/SagaMapView.h"
#include "map/gates/GateFlow.h"
#include "map/hud/MainMapButtonsView.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

MainMapFlow::MainMapFlow(MainMapServices newServices)
    : MapFlow("Main", newServices.facade), services(std::move(newServices)) {
    subscriptions.push_back(services.levels.progression->developerCheated.Subscribe([this] {
        MapContent().Refresh();
        ShowNextLevel();
    }));
    subscriptions.push_back(services.gates->KeyAdded.Subscribe([this](const LevelProxy&) { ShowProgress(); }));
    // When a gate opens, the player's face walks through it and over its bridge.
    subscriptions.push_back(services.gates->GateUnlocked.Subscribe([this](const LevelProxy&) {
        hasSeenWindow = false;  // the gate's own view holds up nothing
        ShowProgress();
    }));
    subscriptions.push_back(services.settings->settingsSynced.Subscribe([this] { SettingsSynced(); }));
    subscriptions.push_back(services.sessions->newSessionStarted.Subscribe([this] {
        isDueHere = buttonsView && !IsSequenceRunning();  // otherwise one runs, or comes with his return
        waitsForSchedule = true;
        hasSeenWindow = IsNewsOpen();
        RunWhatIsDue();
    }));
    const auto hearSchedule = [this] {
        if (!buttonsView) return;
        hasSchedule = true;
        RunWhatIsDue();
    };
    if (services.synchronization) {
        subscriptions.push_back(services.synchronization->synchronizationCompleted.Subscribe([this, hearSchedule] {
            if (std::exchange(waitsForSchedule, false)) hearSchedule();
        }));
        subscriptions.push_back(services.synchronization->missingAnswersCame.Subscribe(hearSchedule));
    }
    if (!services.account) return;
    subscriptions.push_back(services.account->loggedIn.Subscribe([this] { needFocusAfterSyncedSettings = true; }));
    subscriptions.push_back(services.account->userChanged.Subscribe([this](const std::optional<CloudUser>& user) {
        if (!user) MapContent().Refresh();
    }));
    subscriptions.push_back(services.account->friendsAndSettingsSynced.Subscribe([this] {
        if (!AreFacesToWalk()) MapContent().Avatars().Refresh();
    }));
}

int MainMapFlow::GetFarthestUnlockedDotIndex() const {
    return services.levels.progression->GetFarthestUnlockedLevelIndex();
}

// Friends stand at the last level that they have won. There are many rivals, so only those are shown who don't cover
// another face.
std::vector<std::pair<CloudUser, SagaAvatarInfo>> MainMapFlow::CreateFriendsAvatarInfos() {
    std::vector<std::pair<CloudUser, SagaAvatarInfo>> others;
    std::set<int> taken{GetFarthestUnlockedDotIndex()};
    for (const CloudUser& user : services.account ? services.account->GetFriendsUsers() : std::vector<CloudUser>()) {
        const auto progress = services.settings->GetFriendSettings<MainProgressionManager::PublicState>(user);
        if (!progress) continue;
        others.emplace_back(user, SagaAvatarInfo{progress->latestUnlockedIndex, {}});
        taken.insert(progress->latestUnlockedIndex);
    }
    for (const auto& source : facade->rivals) {
        for (const auto& [user, dot] : source->GetRivals()) {
            if (!Contains(others, user.cloudId, [](const auto& other) { return other.first.cloudId; }) &&
                taken.insert(dot).second)
                others.emplace_back(user, SagaAvatarInfo{.dotIndex = dot, .walks = false});
        }
    }
    return others;
}

std::optional<int> MainMapFlow::MaxAvailableLevel() const { return services.levels.progression->MaxAvailableLevel(); }

// Whether a face still has to walk to a new level. Nothing on the map is refreshed then, because the sequence that
// moves the face does that.
bool MainMapFlow::AreFacesToWalk() { return !IsMapIdle() && MapContent().Avatars().AnyAvatarsNeedMoving(); }

void MainMapFlow::SettingsSynced() {
    const bool isSomebodyElse = std::exchange(needFocusAfterSyncedSettings, false);
    if (!isSomebodyElse && AreFacesToWalk()) return;
    if (!isSomebodyElse && MapContent().Avatars().NeedsMoving(SagaAvatarController::ME_ID)) {
        ShowProgress();  // that of another device
        return RunWhatIsDue();
    }
    MapContent().Refresh();
    ShowNextLevel();
    if (isSomebodyElse) MapContent().JumpToDot(GetFarthestUnlockedDotIndex());
}

// ---- The screen

// What servers have sent takes effect. Then the settings are joined with those of the player's other devices, which
// hear of the won level. He may be registered only now.
void MainMapFlow::Synchronize() {
    if (services.deliverCloudData) services.deliverCloudData();
    services.settings->SyncUserSettings();
}

Routine MainMapFlow::ScreenAcquired() {
    hasSeenWindow = false;
    Synchronize();
    LevelDatabaseCollection::Instance().UpdateLevelDatabasesIfAvailable();
    return MapFlow::ScreenAcquired();
}

Routine MainMapFlow::AfterScreenAcquired() {
    if (services.gameEvents) services.gameEvents->Emit(GameEventType::MapViewWillAppear);
    if (const SceneObject* original = Resources::LoadTemplate("Map/MainMapButtonsView")) {
        buttonsView = &SceneObject::Clone(*original).Need<MainMapButtonsView>();
        ShowNextLevel();
        playClicked = buttonsView->PlayClicked.Subscribe([this] {
            const int dotForStars = DotForStars();
            if (IsMapIdle()) StartFlowForDot(dotForStars < 0 ? GetFarthestUnlockedDotIndex() : dotForStars);
        });
        gotFocus = buttonsView->GotFocus.Subscribe([this] { RunWhatIsDue(); });
        UIViewManager::Instance().ShowViewInstance(*buttonsView);
        viewOpened = UIViewManager::Instance().onViewStackPush.Subscribe(
            [this](const UIView& view) { hasSeenWindow |= view.blockOtherViews; });
    }
    return {};
}

// When all levels are won, the player can still collect the stars that he has left behind.
int MainMapFlow::DotForStars() const {
    const auto& progression = *services.levels.progression;
    return progression.AreAllWon() ? progression.GetFarthestLevelWithoutAllStars() : -1;
}

// Shows how far the player has come. His face walks there later.
void MainMapFlow::ShowProgress() {
    if (SagaMapView* view = MapContent().MapView()) view->Streamer().ForceRespawn();
    ShowNextLevel();
}

void MainMapFlow::ShowNextLevel() {
    if (!buttonsView) return;
    const std::string number = std::to_string(services.levels.progression->GetFarthestUnlockedLevelHumanNumber());
    buttonsView->ShowNextLevel(services.gates->PlayerOnGate() ? L::Get("Open the gate")
                               : DotForStars() >= 0           ? L::Get("Get more stars!")
                                                              : Text::Fill(L::Get("Level {0}"), {number}));
}

void MainMapFlow::AfterScreenLost() {
    whenFree->Terminate();  // its windows must not open in a level
    viewOpened.End();
    if (buttonsView) buttonsView->Close(0);
    buttonsView = nullptr;
}

// ---- What has to run now

void MainMapFlow::OnApplicationWillEnterForeground() {
    wasAway = true;
    hasSeenWindow = IsNewsOpen();
    RunWhatIsDue();
}

bool MainMapFlow::IsOnTop() const {
    const UIView* top = UIViewManager::Instance().GetTopLayerView();
    return top && (top == buttonsView.Get() || top->Get<SagaMapView>());
}

bool MainMapFlow::IsCovered() const { return UIViewManager::Instance().IsCovered(buttonsView.Get()); }

bool MainMapFlow::IsNewsOpen() const {
    return buttonsView && !IsOnTop() && (services.popups->IsPopupFlowRunning() || IsSequenceRunning());
}

EnumeratorResult<PopupResult> MainMapFlow::SeenAlready() const {
    EnumeratorResult<PopupResult> seen;
    seen.value.numPopupsShowed = hasSeenWindow ? 1 : 0;
    return seen;
}

// Asked whenever something has happened that the player should see.
void MainMapFlow::RunWhatIsDue() {
    if (buttonsView && whenFree->IsTerminated()) whenFree->Start(RunWhenFree());
}

namespace {

// After a window has closed, the routine that was waiting for it goes on in the next frame, and may open another one.
// So the map must be free for two frames.
Routine WaitUntilFree(std::function<bool()> isFree) {
    for (int frames = 0; frames < 2; frames = isFree() ? frames + 1 : 0) co_yield NextFrame{};
}

}  // namespace

// Waits until the map is free, and runs whatever is due. This routine ends with the screen.
Routine MainMapFlow::RunWhenFree() {
    do {
        co_yield WaitUntilFree([this] { return IsMapIdle() && IsOnTop(); });
        // A gate may have been opened in a view over the map, so a face may have to walk.
        isDueHere |= MapContent().Avatars().AnyAvatarsNeedMoving();
        if (isDueHere) {
            RunPostPlayFlowSequence();
            continue;
        }
        // A player who only wins levels is always on his way to the next one when he comes to the map, so popups hardly
        // get their turn. The first schedule of events that arrives while he is here gives them one.
        const bool hasHeard = std::exchange(hasSchedule, false);
        if (hasHeard) Synchronize();
        if (std::exchange(wasAway, false) || (hasHeard && !IsBeginner()))
            co_yield services.popups->Run({}, hasSeenWindow, -1, SeenAlready());
        // While a window was open, another device may have told how far he has come.
    } while (isDueHere || wasAway || hasSchedule ||
             (!IsBeginner() && MapContent().Avatars().NeedsMoving(SagaAvatarController::ME_ID)));
    // The player's other devices hear of what he has had and done in the windows that were open.
    services.settings->SyncUserSettings();
}

// ---- Where a dot leads

std::shared_ptr<IFlow> MainMapFlow::CreateFlowForDot(int dot) {
    const int last = services.levels.progression->MaxAvailableLevel();
    if (dot > last) return nullptr;
    if (dot == 0 && services.story) return services.story->CreateStoryFlow();
    const int farthest = GetFarthestUnlockedDotIndex();
    const auto database = services.levels.progression->GetDatabase();
    const bool isGate = database->GetGateIndex(dot) >= 0;
    if (isGate && dot == farthest && services.gates->PlayerOnGate()) return std::make_shared<GateFlow>(services.gates);
    if (isGate && ++dot > last) return nullptr;  // a gate that was passed leads to the level behind it
    return std::make_shared<MainLevelFlow>(services.levels, database->GetLevel(dot));
}

// ---- After each level

Routine MainMapFlow::PostPlayFlowSequence(int dotToOpen) {
    if (!std::exchange(isDueHere, false)) hasSeenWindow = false;
    wasAway = false;
    if (IsBeginner()) co_return;
    co_yield services.placements->Run(PlacementIdentifier::PreAnimateAvatar);

    // If only friends move, no level was unlocked. They are moved here, because the sequence below would give the
    // rewards of the last level again.
    SagaAvatarController& avatars = MapContent().Avatars();
    if (avatars.AnyAvatarsNeedMoving() && !avatars.NeedsMoving(SagaAvatarController::ME_ID)) {
        co_yield avatars.AnimateProgressIfAny();
        MapContent().Refresh();
    }
    // Who has opened a window by now is left alone in it, and has chosen himself what comes next. A gate may open
    // there.
    if (IsCovered()) {
        dotToOpen = -1;
        co_yield WaitUntilFree([this] { return !IsCovered(); });
    }
    const bool isMoving = avatars.NeedsMoving(SagaAvatarController::ME_ID);
    const EnumeratorResult<PopupResult> popups = SeenAlready();
    co_yield services.popups->Run([this] { return AnimateAvatarProgressIfAny(); }, isMoving,
                                  isMoving ? GetFarthestUnlockedDotIndex() : -1, popups);
    if (isMoving) MapContent().Refresh();
    ShowNextLevel();
    if (popups.value.flowBroken) co_return;

    const EnumeratorResult<bool> isBroken;
    co_yield services.placements->Run(PlacementIdentifier::PostAnimateAvatar, isBroken);
    if (isBroken.value) co_return;
    services.settings->SyncUserSettings();  // he may leave the game in the level that follows
    // Opens the next level, unless the player has tapped another dot meanwhile.
    if (dotToOpen >= 0 && popups.value.ShouldShowLevelStartView() && facade->flowStack->Top().get() == this)
        StartFlowForDot(dotToOpen);
    if (!services.sessions->HasPendingSessionForRecipient(this)) co_return;
    services.sessions->ConsumeSessionForRecipient(this);
    co_yield services.placements->Run(PlacementIdentifier::SessionStart, isBroken);
}
