#include "levelplay/screen/GameView.h"

#include <algorithm>
#include <cmath>

#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "inventory/IInventoryManager.h"
#include "inventory/UserCareManager.h"
#include "levelplay/board/Floaters.h"
#include "levelplay/boosters/LevelBoosters.h"
#include "levelplay/screen/PointOutCats.h"
#include "levelplay/screen/RowsDropIn.h"
#include "levelplay/session/LevelConfig.h"
#include "levelplay/session/LevelEvents.h"
#include "levelplay/session/LevelVisuals.h"
#include "levelplay/session/PlayerSkipConfig.h"
#include "presentation/EffectPool.h"
#include "presentation/IAudioManager.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

constexpr float lowestRowOfShortBoards = 0.45f;  // as share of the screen, from its upper edge

}  // namespace

void GameView::Describe(Description<GameView>& type) {
    type.Extends<UIView>()
        .Field("gameHud", &GameView::gameHud)
        .Field("cannon", &GameView::cannon)
        .Field("cannonBallQueue", &GameView::cannonBallQueue)
        .Field("tracerDots", &GameView::tracerDots)
        .Field("shotTrail", &GameView::shotTrail)
        .Field("boardPortraitBounds", &GameView::boardPortraitBounds)
        .Field("hangingBounds", &GameView::hangingBounds)
        .Field("panningRoot", &GameView::panningRoot)
        .Field("sea", &GameView::sea)
        .Field("announcer", &GameView::announcer)
        .Field("movesPlate", &GameView::movesPlate)
        .Field("boosters", &GameView::boosters)
        .Field("piggyBankCollectorBooster", &GameView::piggyBankCollectorBooster)
        .Field("rowFall", &GameView::rowFall)
        .Field("sideBars", &GameView::sideBars)
        .Field("cannonOperator", &GameView::cannonOperator)
        .Field("savedKittens", &GameView::savedKittens)
        .Field("boardCamera", &GameView::boardCamera)
        .Field("backgroundInstantiator", &GameView::backgroundInstantiator)
        .Field("leastHeight", &GameView::leastHeight)
        .Field("powerArea", &GameView::powerArea)
        .Message("PauseButtonClicked", &GameView::PauseButtonClicked);
}

// The whole board always fits into the view, and the sky fills what is left over. An endless board also has room for
// the checkpoints on its walls.
vec2 GameView::CalculateViewSizeForScreen(vec2 screen) const {
    vec2 design(OriginalSize().x, leastHeight);
    if (screen.x <= 0 || screen.y <= 0) return design;
    const float aspect = screen.x / screen.y;
    const bool isEndless = session && session->IsEndlessLevel();
    if (isEndless) design.x = std::min(850.0f, design.x + 180 * aspect);
    for (const auto& bar : sideBars) bar->SetActive(isEndless || aspect > design.x / design.y + 0.01f);
    return aspect > design.x / design.y ? vec2(design.y * aspect, design.y) : vec2(design.x, design.x / aspect);
}

void GameView::SetMusic(SoundDefinition* music) {
    if (const auto audio = ManagerRepository::Find<IAudioManager>()) audio->SetMusic(music, true);
}

void GameView::PlayMusic() const {
    auto& own = skyBackground->music;
    SetMusic(own.GetRandomSoundData() ? &own : &SoundDatabase::Instance().ingameMusic);
}

// ---- Setting up

void GameView::ViewLoad(const ViewParameters&) {
    session = NeedParameter<std::shared_ptr<LevelSession>>(0);
    session->Screen = this;
    wantsToPause = false;
}

std::vector<LevelComponent*> GameView::Parts() const {
    return {gameHud.Get(),    savedKittens.Get(), cannonOperator.Get(),  powerArea.Get(),
            tracerDots.Get(), shotTrail.Get(),    cannonBallQueue.Get(), boardCamera.Get(),
            sea.Get(),        announcer.Get(),    movesPlate.Get(),      boosters.Get()};
}

void GameView::ViewWillAppear() {
    if (const auto& care = session->Services().userCare) care->StartBoosterCare();
    BuildBoard();
    for (LevelComponent* part : Parts()) part->Initialize(*session);
    achievements = std::make_unique<AchievementsLevelSessionListener>(*session);
    skyBackground = &backgroundInstantiator->Show(session->Level().World());
    skyBackground->Initialize(*panningRoot);
    if (!IsLedByOthers()) PlayMusic();
    board->AllowedToPanFunction = [camera = boardCamera] { return !camera->IsAnimating(); };
    tracerDots->ColorRetriever = [this](float distance) { return TracerColor(distance); };
    shotFeedback = std::make_unique<ShotFeedback>(*this);
    ListenToLevel();
    if (session->IsEndlessLevel()) savedKittens->Disable();
    if (BeginsBelow())
        SetPanningPosToTargetPosition();
    else
        SetPanningPosToLevelTop();
}

void GameView::BuildBoard() {
    board = session->MakeBoard();
    board->InitializePool(Owner());
    session->Initialize(*board, *cannon, &boardPortraitBounds->Owner());
    boardHeight =
        board->TileSize * (1 + static_cast<float>(board->GetLowestRowNr()) * BubbleTopology::LINE_DIST_FACTOR) -
        board->GetTrimmedTop();
    HangBoard();
    Floaters::FloorWorldPositionFunction = [root = panningRoot] { return root->PointToWorld({0, -360, 0}); };
    effectsPanningRoot = &SceneObject::Create("Effects", &board->Root());
}

// A short board hangs on ropes, so that its lowest row is not far from the middle of the screen.
void GameView::HangBoard() {
    const vec2 room = boardPortraitBounds->Size();
    const float lowest = room.y / 2 + boardPortraitBounds->LocalPosition().y - boardHeight * room.x / board->Size().x;
    const float drop = std::max(0.0f, lowest - (0.5f - lowestRowOfShortBoards) * Element().Size().y);
    const vec3 middle = panningRoot->Parent()->PointToLocal(boardPortraitBounds->Owner().Position());
    hangingBounds->SetLocalPosition({0, middle.y - drop / 2});
    hangingBounds->SetSizeAndDoLayout({room.x, room.y - drop});
    board->FitToEnclosingElement(*hangingBounds);
}

void GameView::ListenToLevel() {
    const auto on = [this](auto& event, auto handler) { subscriptions.push_back(event.Subscribe(std::move(handler))); };
    on(board->MovedDown, [this](float way) {
        if (effectsPanningRoot)
            effectsPanningRoot->SetLocalPosition(effectsPanningRoot->LocalPosition() - vec3(0, way, 0));
    });
    on(session->InGameBoostersUsed, [this] {
        if (piggyBankCollectorBooster) piggyBankCollectorBooster->Activate(session->Services());
    });
    stateChanged = session->StateChanged.Subscribe([this](LevelSession&) {
        if (session->SessionState() == LevelSessionState::ReadyForAftermath && !IsLedByOthers())
            fiber->Start(LevelCompletedSequence());
    });
    on(EffectPool::Instance().EffectSpawned, [this](const std::string&, SpawnedEffect& effect) {
        if (effectsPanningRoot && effect.movesWithBoard)
            effect.Owner().SetParent(effectsPanningRoot.Get(), SceneObject::Keep::World);
    });
}

bool GameView::MayBeInterrupted() const {
    using enum LevelSessionState;
    return !session || (session->SessionState() != Playing && session->SessionState() != ReadyForAftermath);
}

void GameView::ScreenSizeChanged() {
    if (board) HangBoard();
}

// ---- The way in

void GameView::SetPanningPosToLevelTop() {
    const float hidden = board->GetBoardRowNrInWorldSpace(board->GetLowestRowNr() + 1) - boardPortraitBounds->Size().y;
    panningRoot->SetLocalPosition({0, -std::max(hidden, 0.0f), 0});
    boosters->Owner().SetActive(false);  // the board passes there
}

void GameView::SetPanningPosToTargetPosition() { panningRoot->SetLocalPosition(vec3(0)); }

void GameView::ViewDidAppear() {
    if (!IsLedByOthers()) fiber->Start(StartupSequence(!BeginsBelow()));
}
void GameView::StartStartupSequence() { fiber->Start(StartupSequence(false)); }

Routine GameView::StartupSequence(bool isPanned) {
    if (isPanned)
        co_yield PanToBottom();
    else
        SetPanningPosToTargetPosition();
    boosters->Owner().SetActive(true);
    const LevelSteps steps = session->Services().steps;
    co_yield UseBoosters(steps);
    if (session->IsTutorial()) {
        session->Tutorial().Begin();
    } else if (steps.objective) {
        const EnumeratorResult<ObjectiveResult> result;
        result.value = ObjectiveResult::NoFreeBeeObtained;
        co_yield FiberHelper::RunParallel({PointOutCats(board.get()), steps.objective(this, result)});
        if (result != ObjectiveResult::NoFreeBeeObtained && steps.gift) {
            // The player may have shot already. A ball or a cat that came in the middle of that turn would go with it.
            while (session->IsTurnResolving) co_yield NextFrame{};
            co_yield steps.gift(this, result == ObjectiveResult::FreebieBought);
        }
    }
    const auto inventory = session->Services().inventory;
    for (const BoosterInfo& booster : session->PregameBoosters) {
        if (!booster.isFree && inventory) inventory->Consume(booster.id, 1, "LevelStarted");
    }
}

// Uses the boosters that the player brings along.
Routine GameView::UseBoosters(LevelSteps steps) {
    UICamera::DisableInput();
    co_yield OnExit{[] { UICamera::EnableInput(); }};
    if (!steps.useBooster) co_return;
    const std::vector<InventoryItem> streakBoosters = session->StreakBoosters();
    if (!streakBoosters.empty()) {
        EffectPool::Instance().SpawnEffect("HotStreakEffect", vec3(0), Owner().Layer());
        co_yield FiberHelper::Wait(1.3f);
    }
    for (const InventoryItem& booster : streakBoosters) co_yield steps.useBooster(booster.Text(), this);
    const auto events = session->Services().gameEvents;
    for (const BoosterInfo& booster : std::vector(session->PregameBoosters)) {
        if (events) events->Emit(GameEventType::BoosterUsed, InventoryItem(booster.id));
        co_yield steps.useBooster(booster.id, this);
    }
}

Routine GameView::PanToBottom() {
    co_yield OnExit{[this] {
        SetPanningPosToTargetPosition();
        isPanning = false;
        Time::SetScale(1);
        UICamera::EnableInput();
    }};
    isPanning = true;
    UICamera::DisableInput();
    co_yield FiberHelper::RunParallel({DropRows(), Pan()});
}

// Pans over the board, once the lower visible rows are in their places.
Routine GameView::Pan() {
    const vec3 start = panningRoot->LocalPosition();
    if (start.y == 0) co_return;
    co_yield FiberHelper::Wait(0.4f);
    co_yield FiberAnimation::MoveLocalTransform(
        panningRoot, start, vec3(0), Curve::EaseInOut(0, 0, 1, 1),
        std::abs(start.y) / LevelVisuals::Instance().boardPanningInUnitsPerSecond);
}

Routine GameView::DropRows() {
    const float height = Element().Size().y;
    int lowest = board->GetLowestRowNr();
    while (lowest > 0 && Owner().PointToLocal(board->GetBoardRowNrWorldPosition(lowest)).y < -height / 2) --lowest;
    return RowsDropIn(board.get(), lowest, height / board->Root().LocalScale().y, rowFall);
}

// ---- While playing

void GameView::Update() {
    if (!session || !board) return;
    // The back key makes the look at the board faster, like a tap. The menu that it asks for opens when the level can
    // be left. A view above that leaves the level within reach, such as its goal, leaves the key to it, too.
    const bool wasEscapePressed = Input::WentDown(Key::Escape);
    if (isPanning && (wasEscapePressed || Input::WentDown(0))) Time::SetScale(Time::Scale() * 4);
    const bool isWithinReach = !UICamera::InputDisabled() && !UIViewManager::Instance().IsCovered(this);
    wantsToPause |= wasEscapePressed && (isPanning || isWithinReach);
    if (!wantsToPause || UICamera::InputDisabled()) return;
    wantsToPause = false;
    OnPauseButtonClicked.Raise();
}

void GameView::PauseButtonClicked() { OnPauseButtonClicked.Raise(); }

Color GameView::TracerColor(float distance) const {
    const PieceId next = session->GetNextPieceToShoot();
    if (next.typeName != Name("RainbowPiece"))
        return LevelVisuals::Instance().GetAimColorFromMatchColor(next.matchFlag);
    const double way = (distance - 0.0005 * Time::Now()) * 0.005;
    return ColorFromHsv(static_cast<float>(way - std::floor(way)), 0.75f, 1);
}

Routine GameView::WaitForBoardEffects() {
    while (session && (boardCamera->IsAnimating() || session->Turn().FloatersAreAnimating())) co_yield NextFrame{};
    while (EffectPool::Instance().AnyEffectsPlaying()) co_yield NextFrame{};
}

// ---- The way out

Routine GameView::LevelCompletedSequence() {
    UICamera::DisableInput();
    co_yield OnExit{[] {
        UICamera::EnableInput();
        Time::SetScale(1);
    }};
    cannonBallQueue->HideAllBallsExceptMain();
    co_yield FiberHelper::RunParallel(
        {TapToSkip(), AfterMath::DetachRemainingPieces(session.get()),
         FiberHelper::RunSerial({EffectPool::Instance().WaitForNoEffectWithNamePlaying("SavedKittenEffect"),
                                 AfterMath::Run(session.get(), cannonBallQueue.Get()),
                                 FiberHelper::RunDelayed(0, [this] { exitCheckForPlayerSkip = true; })})});
    Time::SetScale(1);
    co_yield savedKittens->WaitForAllLanded();
    co_yield EffectPool::Instance().WaitForNoEffectWithNamePlaying("BonusPieceCollectedEffect");  // which has words
    if (const auto celebration = session->Services().steps.celebration) co_yield celebration(this);
    while (EffectPool::Instance().AnyEffectsPlaying()) co_yield NextFrame{};
    session->SetState(LevelSessionState::Completed);
}

// One tap makes the rest quick.
Routine GameView::TapToSkip() {
    const bool isAllowed = LevelConfig<PlayerSkipConfig>(session->Services()).SkipAftermath;
    exitCheckForPlayerSkip = false;
    while (!exitCheckForPlayerSkip) {
        if (Input::WentDown(0)) {
            if (isAllowed) {
                LogEvent(session->Services(), TapToSkipButtonClickedEvent(*session));
                Time::SetScale(4);
            }
            exitCheckForPlayerSkip = true;
        }
        co_yield NextFrame{};
    }
}

void GameView::ViewDidDisappear() {
    SetMusic(nullptr);
    if (const auto care = session ? session->Services().userCare : nullptr) care->ClearSavedItems();
    EndLevel();
}

// Stops everything that belongs to the level, also when the screen is destroyed while it is played.
void GameView::EndLevel() {
    if (!session) return;
    fiber->Terminate();
    EffectPool::Instance().TerminateAllRunningEffects();
    subscriptions.clear();
    stateChanged.End();
    shotFeedback.reset();
    achievements.reset();
    for (LevelComponent* part : Parts()) {
        if (part) part->Destroy();
    }
    session->Destroy();
    Floaters::FloorWorldPositionFunction = nullptr;
    if (board) board->Root().Destroy();
    board.reset();
    session.reset();
}
