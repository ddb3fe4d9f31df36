#include "levelplay/lessons/TutorialLogic.h"

#include <algorithm>

#include "base/Errors.h"
#include "boot/GameEventManager.h"
#include "levelplay/lessons/TutorialHintArrowView.h"
#include "levelplay/lessons/TutorialMessageView.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelSession.h"
#include "runtime/FiberHelper.h"
#include "ui/UIViewManager.h"

using DismissType = TutorialStep::DismissType;

namespace {

constexpr float afterTap = 0.3f;    // who taps more often than needed wastes no ball
constexpr float afterPower = 3.5f;  // the player looks at the cat on the captain

}  // namespace

// ---- Any lesson

void TutorialLogicBase::Initialize(ILevelSession& newSession, const std::shared_ptr<IGameEventManager>& gameEvents) {
    session = &newSession;
    steps = newSession.GetTutorialSteps();
    events = gameEvents;
    if (events)
        gameEvent =
            events->onGameEvent.Subscribe([this](const GameEvent& event) { lastGameEvents.push_back(event.type); });
}

void TutorialLogicBase::Destroy() {
    gameEvent.End();
    fiber->Terminate();
}

// Without the game's events no step could ever end, so the lesson doesn't begin.
void TutorialLogicBase::Begin() {
    if (!events) return;
    hasBegun = true;
    fiber->Start(RunAllSteps());
}

const ITutorialStep* TutorialLogicBase::CurrentStep() const {
    return hasBegun && currentIndex < steps.size() ? steps[currentIndex] : nullptr;
}

Routine TutorialLogicBase::RunAllSteps() {
    events->Emit(GameEventType::TutorialStarted);
    while (const ITutorialStep* step = CurrentStep()) {
        ChangedStep.Raise(step);
        co_yield WaitForStep(step);
        NextStep();
    }
    ChangedStep.Raise(nullptr);
}

Routine TutorialLogicBase::WaitForGameEvents(std::vector<int> wanted) {
    lastGameEvents.clear();
    while (std::ranges::find_first_of(lastGameEvents, wanted) == lastGameEvents.end()) co_yield NextFrame{};
}

// ---- What the player may do meanwhile

LevelSession& TutorialLogic::Session() const { return static_cast<LevelSession&>(*session); }

bool TutorialLogic::Teaches(std::initializer_list<DismissType> kinds) const {
    const TutorialStep* step = Step();
    return step && std::ranges::find(kinds, step->dismissType) != kinds.end();
}

bool TutorialLogic::AllowsAim(const GameCannon::AimingState& aiming) const {
    const TutorialStep* step = Step();
    if (!step) return true;
    if (Teaches({DismissType::SwapQueue, DismissType::UsePower, DismissType::UseBooster,
                 DismissType::WaitForFreePowerClaimed}))
        return false;
    const Tile hit = aiming.Aims.front().hitTile;
    if (step->activeTiles.empty() || !hit.IsValid()) return true;
    const auto isActive = [step](Tile tile) {
        return std::ranges::find(step->activeTiles, tile.Index) != step->activeTiles.end();
    };
    return isActive(hit) ||
           std::ranges::any_of(hit.GetNeighboors(), [&](Tile next) { return isActive(next) && !next.MainPiece(); });
}

void TutorialLogic::Switch(int inputs, bool isOn) {
    if (inputs & Aiming && Session().Cannon()) Session().Cannon()->InputEnabled += isOn;
    if (inputs & Swapping) Session().BallQueue().SwappingEnabled += isOn;
    if (inputs & Powers) Session().Powers().ChargingEnabled += isOn;
}

OnExit TutorialLogic::HoldOff(int inputs) {
    Switch(inputs, false);
    return {[this, inputs] { Switch(inputs, true); }};
}

// ---- The steps

Routine TutorialLogic::WaitForStep(const ITutorialStep* step) {
    const auto* known = dynamic_cast<const TutorialStep*>(step);
    if (!known) Fail("a level's lesson has a step of another kind");
    switch (known->dismissType) {
        case DismissType::TapToContinue:
            return WaitForDismiss();
        case DismissType::Shoot:
            return WaitForStartingShoot();
        case DismissType::SwapQueue:
            return WaitForSwapQueue();
        case DismissType::UsePower:
            return WaitForUsePower();
        case DismissType::WaitATurn:
            return WaitATurn();
        case DismissType::UseBooster:
            return WaitForUseBooster();
        case DismissType::TapToContinueTight:
            return WaitForDismissTight();
        case DismissType::WaitForFreePowerClaimed:
            return WaitForFreePowerClaimed();
    }
    Fail("a lesson has no step of the kind {}", static_cast<int>(known->dismissType));
}

// Shows a view until the player has done what it asks, has closed it, or leaves the level. While something else lies
// over the level, such as the pause, the captain waits.
template <class View>
Routine TutorialLogic::Show(Routine until) {
    while (UIViewManager::Instance().IsCovered(Session().Screen.Get())) co_yield NextFrame{};
    const auto shown = UIViewManager::Instance().ShowView<View>(&Session());
    co_yield OnExit{[shown] {
        if (UIViewManager::Exists() && shown.View()) shown.View()->Close(0);
    }};
    co_yield until ? until : shown.WaitForClose();
}

Routine TutorialLogic::WaitForDismiss() {
    co_yield HoldOff(Aiming | Swapping);
    co_yield Show<TutorialMessageView>();
    co_yield FiberHelper::Wait(afterTap);
}

Routine TutorialLogic::WaitForStartingShoot() {
    co_yield HoldOff(Swapping | Powers);
    co_yield Show<TutorialHintArrowView>(WaitForGameEvents({GameEventType::ShotFired}));
    co_yield WaitForGameEvents({GameEventType::BoardReadyForNextMove});
}

Routine TutorialLogic::WaitForSwapQueue() {
    co_yield HoldOff(Aiming | Powers);
    co_yield Show<TutorialHintArrowView>(WaitForGameEvents({GameEventType::SwappedQueue}));
    co_yield FiberHelper::Wait(1);
}

Routine TutorialLogic::WaitForUsePower() {
    co_yield HoldOff(Aiming | Swapping);
    co_yield Show<TutorialHintArrowView>(UseAllChargedPowers());
    co_yield RestBeforeNextStep();
}

Routine TutorialLogic::WaitATurn() { return WaitForGameEvents({GameEventType::BoardReadyForNextMove}); }

Routine TutorialLogic::WaitForUseBooster() {
    Session().LoadSpecialShot(PieceId::Empty, InventoryItem::None);
    co_yield HoldOff(Aiming | Swapping | Powers);
    co_yield Show<TutorialHintArrowView>(WaitForGameEvents({GameEventType::BoosterUsed}));
    co_yield FiberHelper::Wait(2);
}

Routine TutorialLogic::WaitForDismissTight() {
    co_yield HoldOff(Aiming | Swapping | Powers);
    co_yield Show<TutorialHintArrowView>();
    co_yield FiberHelper::Wait(afterTap);
}

Routine TutorialLogic::WaitForFreePowerClaimed() {
    co_yield HoldOff(Aiming | Swapping);
    co_yield Show<TutorialHintArrowView>(WaitForGameEvents({GameEventType::FreePowerClaimed}));
    co_yield UseAllChargedPowers();
    co_yield RestBeforeNextStep();
}

Routine TutorialLogic::UseAllChargedPowers() {
    const Handle<GameView> screen(UIViewManager::Instance().FindView<GameView>());
    do co_yield WaitForGameEvents({GameEventType::ActivatePower});
    while (screen && !screen->powerArea->GetChargedPowers().empty());
}

Routine TutorialLogic::RestBeforeNextStep() {
    if (!IsInLastStep()) co_yield FiberHelper::Wait(afterPower);
}
