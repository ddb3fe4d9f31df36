#include "levelplay/board/modules/SeagullModule.h"

#include <algorithm>

#include "inventory/IInventoryManager.h"
#include "levelplay/board/TWPiece.h"
#include "levelplay/effects/SeagullEffect.h"
#include "levelplay/session/LevelEvents.h"
#include "levelplay/session/LevelSession.h"
#include "levelplay/session/SeagullManager.h"
#include "presentation/EffectPool.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/UICamera.h"

namespace {

constexpr float beakReach = 100;  // a ball that flies this near to the beak is caught

}  // namespace

void SeagullModule::Begin(LevelSession& newSession) {
    session = &newSession;
    manager = session->Services().seagull;
    if (!manager) return;
    stateChanged = session->StateChanged.Subscribe([this](LevelSession&) { StateChanged(); });
    if (manager->IsSeagullActive() && manager->IsSeagullReady() && !session->IsTutorial())
        seagullFiber = Fiber::Run(LetSeagullFly());
}

void SeagullModule::End(LevelSession&) {
    stateChanged.End();
    if (seagullFiber) seagullFiber->Terminate();
}

void SeagullModule::StateChanged() {
    if (seagullFiber) seagullFiber->Terminate();
    const LevelSessionState state = session->SessionState();
    const bool isOver = state == LevelSessionState::Failed || state == LevelSessionState::Completed;
    if (isOver) manager->MarkCount();
    if (isOver || state == LevelSessionState::Abandoned) stateChanged.End();
}

bool SeagullModule::ShouldStartSeagullYet() const {
    return !session->IsTurnResolving && session->SessionState() == LevelSessionState::Playing &&
           session->FirstShots.empty();
}

Routine SeagullModule::WaitForRightMoment() {
    while (!ShouldStartSeagullYet()) co_yield NextFrame{};
    co_yield FiberHelper::Wait(GlobalRandom::Range(15.0f, 60.0f));
    while (!ShouldStartSeagullYet() || UICamera::InputDisabled()) co_yield NextFrame{};
}

Routine SeagullModule::LetSeagullFly() {
    co_yield WaitForRightMoment();
    manager->ResetCount();
    SeagullEffect::SetupParameters setup;
    setup.flyLeft = GlobalRandom::Value() < 0.5f;
    const Handle<SeagullEffect> bird = dynamic_cast<SeagullEffect*>(
        EffectPool::Instance().SpawnEffect("SeagullEffect", vec3(0), session->Turn().Board().Root().Layer(), {setup}));
    if (!bird) co_return;
    const auto hasEnded = std::make_shared<bool>(false);
    bird->onFinished = [hasEnded] { *hasEnded = true; };
    co_yield OnExit{[this, bird, hasEnded] {
        shotStarted.End();
        shotEnded.End();
        balls.clear();
        if (bird && !*hasEnded) bird->Terminate();
    }};
    shotStarted = session->Turn().ShotMovementStarted.Subscribe(
        [this](TWPiece& piece, Callback intercept) { balls.push_back({&piece, std::move(intercept)}); });
    shotEnded = session->Turn().ShotMovementEnded.Subscribe(
        [this](TWPiece& piece) { std::erase_if(balls, [&](const Ball& ball) { return ball.piece == &piece; }); });

    bool wasHit = false;
    while (!*hasEnded && !(wasHit = CatchBall(*bird))) co_yield NextFrame{};
    shotStarted.End();
    shotEnded.End();
    if (wasHit) {
        SoundDatabase::Instance().seagullHit.PlaySequential();
        bird->Hit();
        const auto rewards = manager->GetRewards();
        if (const auto& inventory = session->Services().inventory) inventory->Add(rewards, "Seagull");
        if (session->Screen) co_yield bird->DropRewards(rewards);
    }
    while (!*hasEnded) co_yield NextFrame{};
    LogEvent(session->Services(), SeagullSeenEvent(wasHit));
}

bool SeagullModule::CatchBall(const SeagullEffect& bird) {
    const vec2 beak(bird.seagullTransform->Position());
    const auto caught = std::ranges::find_if(
        balls, [&](const Ball& ball) { return glm::distance(vec2(ball.piece->Owner().Position()), beak) < beakReach; });
    if (caught == balls.end()) return false;
    const Callback intercept = caught->intercept;
    balls.erase(caught);
    // A special ball flies on: the player may have paid for it, and more than the bird brings.
    if (session->SpecialPieceToShoot.IsEmpty()) intercept();
    return true;
}
