#include "levelplay/board/SquidPiece.h"

#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/board/ResolveState.h"
#include "presentation/SoundDatabase.h"
#include "runtime/Random.h"

void SquidPiece::SpawnedByBoard(Board&) {
    CurrentState = State::Idle;
    RetreatDir = vec2(0);
    HitTime = 0;
    IsJumping = false;
    auto* skeleton = Owner().GetInTree<SkeletalAnimation>();
    const auto idle = skeleton ? skeleton->PlayAnimation(0, "Idle", true) : nullptr;
    if (idle) idle->SetTime(GlobalRandom::Value() * idle->endTime);
}

void SquidPiece::Hit(IHitResolver& resolver) {
    if (CurrentState == State::PowerHit || CurrentState == State::Dead) return;
    const HitMark& hit = resolver.Hit();
    switch (hit.cause) {
        case HitCause::DirectHit:
            CurrentState = State::DirectHit;
            break;
        case HitCause::ClusterSplash:
        case HitCause::RainbowSplash:
            if (CurrentState == State::DirectHit) return;
            CurrentState = State::ClusterHit;
            break;
        // A chain that breaks below it only startles it.
        case HitCause::Power:
            CurrentState = hit.causedBy && IsExactly<LockPiece>(*hit.causedBy) ? State::ClusterHit : State::PowerHit;
            break;
        default:
            return;
    }
    HitTime = hit.time;
    if (hit.causedBy) RetreatDir = vec2(Owner().Position()) - vec2(hit.causedBy->Owner().Position());
}

// ---- How it moves and sounds

void SquidPiece::PlayLoop(const char* animation) {
    if (auto* skeleton = Owner().GetInTree<SkeletalAnimation>()) skeleton->PlayAnimation(0, animation, true);
}

// Afterwards the idle animation goes on from a random moment, so that squids don't move in step.
void SquidPiece::PlayOnce(const char* animation, float timeScale) {
    auto* skeleton = Owner().GetInTree<SkeletalAnimation>();
    const auto entry = skeleton ? skeleton->PlayAnimation(0, animation, false) : nullptr;
    if (!entry) return;
    entry->timeScale = timeScale;
    const auto idle = skeleton->AddAnimationInQueue(0, "Idle", true, entry->endTime - entry->mixDuration);
    if (idle)
        idle->started.SubscribeForever([self = idle.get()] { self->SetTime(GlobalRandom::Value() * self->endTime); });
}

void SquidPiece::Laugh() {
    SoundDatabase::Instance().squidLaugh.PlaySequential();
    PlayOnce("Laugh");
}
void SquidPiece::Dizzy() { PlayOnce("Hit"); }
void SquidPiece::Jump(float timeScale) {
    SoundDatabase::Instance().squidJump.PlaySequential();
    PlayOnce("jump", timeScale);
}
void SquidPiece::Hop(float timeScale) {
    SoundDatabase::Instance().squidJump.PlaySequential();
    PlayOnce("Hop", timeScale);
}
void SquidPiece::Hurt() {
    PlayLoop("Hit");
    SoundDatabase::Instance().squidHit.PlaySequential();
}
void SquidPiece::Death() {
    if (CurrentState == State::Dead) return;
    SoundDatabase::Instance().squidDeath.Play();
    PlayLoop("Death");
    CurrentState = State::Dead;
}
