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
    // The player walks through an open gate, and over its bridge.
    subscriptions.push_back(services.gates->GateUnlocked.Subscribe([this](const LevelProxy&) {
        if (SagaMapView* view = MapContent().MapView()) view->Streamer().ForceRespawn();
        hasSeenWindow = false;  // the gate's own view holds up nothing
        ShowNextLevel();
    }));
    subscriptions.push_back(services.settings->settingsSynced.Subscribe([this] { SettingsSynced(); }));
    subscriptions.push_back(services.sessions->newSessionStarted.Subscribe([this] {
        isNewSession = waitsForSchedule = true;
        hasSeenWindow = IsNewsOpen();
        RunWhatIsDue();
    }));
    if (services.synchronization)
        subscriptions.push_back(services.synchronization->synchronizationCompleted.Subscribe([this] {
            if (std::exchange(waitsForSchedule, false) && buttonsView) {
                hasSchedule = true;
                RunWhatIsDue();
            }
        }));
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

// Friends stand at the last level that they have won. Rivals are many: none of them hides another face.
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

// While a face is still to walk on to a new level, everything stays as it is; the sequence that lets it walk refreshes
// the map.
bool MainMapFlow::AreFacesToWalk() { return !IsMapIdle() && MapContent().Avatars().AnyAvatarsNeedMoving(); }

void MainMapFlow::SettingsSynced() {
    const bool isSomebodyElse = std::exchange(needFocusAfterSyncedSettings, false);
    if (!isSomebodyElse && AreFacesToWalk()) return;
    MapContent().Refresh();
    ShowNextLevel();
    if (isSomebodyElse) MapContent().JumpToDot(GetFarthestUnlockedDotIndex());
}

// ---- The screen

Routine MainMapFlow::ScreenAcquired() {
    hasSeenWindow = false;
    if (services.deliverCloudData) services.deliverCloudData();
    services.settings->SyncUserSettings();  // whoever goes on with another device finds the level won there, too
    LevelDatabaseCollection::Instance().UpdateLevelDatabasesIfAvailable();
    return MapFlow::ScreenAcquired();
}

Routine MainMapFlow::AfterScreenAcquired() {
    if (services.gameEvents) services.gameEvents->Emit(GameEventType::MapViewWillAppear);
    if (const SceneObject* original = Resources::LoadTemplate("Map/MainMapButtonsView")) {
        buttonsView = &SceneObject::Clone(*original).Need<MainMapButtonsView>();
        ShowNextLevel();
        playClicked = buttonsView->PlayClicked.Subscribe([this] {
            if (IsMapIdle()) StartFlowForDot(GetFarthestUnlockedDotIndex());
        });
        gotFocus = buttonsView->GotFocus.Subscribe([this] { RunWhatIsDue(); });
        lostFocus = buttonsView->LostFocus.Subscribe([this] { hasSeenWindow = true; });
        UIViewManager::Instance().ShowViewInstance(*buttonsView);
    }
    return {};
}

void MainMapFlow::ShowNextLevel() {
    if (!buttonsView) return;
    const std::string number = std::to_string(services.levels.progression->GetFarthestUnlockedLevelHumanNumber());
    buttonsView->ShowNextLevel(services.gates->PlayerOnGate() ? L::Get("Open the gate")
                                                              : Text::Fill(L::Get("Level {0}"), {number}));
}

void MainMapFlow::AfterScreenLost() {
    whenFree->Terminate();  // nothing of it appears in a level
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

bool MainMapFlow::IsNewsOpen() const {
    return buttonsView && !IsOnTop() && (services.popups->IsPopupFlowRunning() || !IsMapIdle());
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

// Ends with the screen. Who has waited for a window goes on in the frame after it has closed, and may lead away from
// the map: so it has to be free for two.
Routine MainMapFlow::RunWhenFree() {
    do {
        for (int frames = 0; frames < 2; frames = IsMapIdle() && IsOnTop() ? frames + 1 : 0) co_yield NextFrame{};
        // A face may have to walk because a gate was opened in a view over the map.
        if (isNewSession || MapContent().Avatars().AnyAvatarsNeedMoving()) {
            RunPostPlayFlowSequence();
            continue;
        }
        // Who only wins levels never comes back to the map but on his way to the next one: the first schedule of events
        // that finds him here is an occasion by itself.
        const bool hasHeard = std::exchange(hasSchedule, false);
        if (hasHeard && services.deliverCloudData) services.deliverCloudData();
        if (std::exchange(wasAway, false) || (hasHeard && !IsBeginner()))
            co_yield services.popups->Run({}, hasSeenWindow, -1, SeenAlready());
    } while (isNewSession || wasAway || hasSchedule);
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
    isNewSession = wasAway = false;
    if (IsBeginner()) co_return;
    co_yield services.placements->Run(PlacementIdentifier::PreAnimateAvatar);

    const bool isAnybodyMoving = MapContent().Avatars().AnyAvatarsNeedMoving();
    const bool isMoving = MapContent().Avatars().NeedsMoving(SagaAvatarController::ME_ID);
    // Friends alone unlock nothing: what the last level brought would be given again.
    if (isAnybodyMoving && !isMoving) co_yield MapContent().Avatars().AnimateProgressIfAny();
    // Who has closed news wants to play: what runs after the popups waits for his next return. After some of them it
    // comes before other news, for a busy month would never let it.
    constexpr int longestWait = 2;
    const bool isOnlyUrgent = isMoving || hasSeenWindow || returnsWaited >= longestWait;
    const EnumeratorResult<PopupResult> popups = SeenAlready();
    co_yield services.popups->Run([this] { return AnimateAvatarProgressIfAny(); }, isOnlyUrgent,
                                  isMoving ? GetFarthestUnlockedDotIndex() : -1, popups);
    returnsWaited = popups.value.numPopupsShowed > 0 ? returnsWaited + 1 : 0;
    if (isAnybodyMoving) MapContent().Refresh();
    ShowNextLevel();
    if (popups.value.flowBroken) co_return;

    const EnumeratorResult<bool> isBroken;
    if (!hasSeenWindow) co_yield services.placements->Run(PlacementIdentifier::PostAnimateAvatar, isBroken);
    if (isBroken.value) co_return;
    // Unless the player was quicker and has tapped a dot, or looks around behind a gate.
    const bool isBehindGate = services.levels.progression->GetDatabase()->GetGateIndex(dotToOpen - 1) >= 0;
    if (dotToOpen >= 0 && !isBehindGate && popups.value.ShouldShowLevelStartView() &&
        facade->flowStack->Top().get() == this)
        StartFlowForDot(dotToOpen);
    if (!services.sessions->HasPendingSessionForRecipient(this)) co_return;
    services.sessions->ConsumeSessionForRecipient(this);
    co_yield services.placements->Run(PlacementIdentifier::SessionStart, isBroken);
}
