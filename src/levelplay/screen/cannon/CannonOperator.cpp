#include "levelplay/screen/cannon/CannonOperator.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"
#include "levelplay/cannon/PowerPieces.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/EffectPool.h"
#include "presentation/ParticleEffects.h"
#include "presentation/SkeletalComponents.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/ZSorter.h"

namespace {

constexpr int ballsToWeepOver = 2, trackOfTears = 2;
constexpr float timeInHand = 0.2f;
constexpr float timeToReachLine = 7.0f / 15;

// Leads a ball from the captain's hands onto the line of its shot, and along it.
class WayOntoLine {
public:
    WayOntoLine(vec2 hands, vec2 from, vec2 to) : hands(hands), from(from), to(to) {}
    vec2 At(float progress) {
        const vec2 start = hands + (from - hands) * std::clamp(onlineTimer / timeToReachLine, 0.0f, 1.0f);
        onlineTimer += Time::Delta();
        return start + (to - start) * std::clamp(progress, 0.0f, 1.0f);
    }

private:
    vec2 hands, from, to;
    float onlineTimer = 0;
};

}  // namespace

void CannonOperator::Describe(Description<CannonOperator>& type) {
    type.Extends<LevelComponent>()
        .Field("cannon", &CannonOperator::cannon)
        .Field("ballBone", &CannonOperator::ballBone)
        .Field("catSkeleton", &CannonOperator::catSkeleton)
        .Field("throwCurve", &CannonOperator::throwCurve)
        .Field("DisableDanceAnimation", &CannonOperator::DisableDanceAnimation);
}

void CannonOperator::LevelBegins() {
    wasSad = IsSad();
    On(cannon->AimingStarted, [this](GameCannon::AimingState& aim) { StartAiming(aim); });
    On(cannon->AimingEnded, [this](GameCannon::AimingState&) { EndAiming(); });
    On(session->ShotFired, [this] {
        throwFiber.Start(Throw());
        throwFiber.Step();
    });
    On(session->StateChanged, [this](LevelSession&) {
        if (session->SessionState() != LevelSessionState::ReadyForAftermath || DisableDanceAnimation) return;
        mood.End();
        Weep(false);
        throwFiber.Terminate();
        catSkeleton->PlayAnimation(
            0, PickRandom(std::vector<std::string>{"Celebration", "Celebration2", "Celebration3"}), true);
    });
    On(cannon->SuperAimActivated, [this] { Run(PutOnGoggles()); });
    On(cannon->SuperAimModified, [this](GameCannon::SuperAimModification) {
        if (auto* pulsator = catSkeleton->Get<SkeletalColorPulsator>()) {
            pulsator->SetSlotFilter(
                [](const Skeleton::Slot& slot) { return slot.data->name.find("Glass") != std::string::npos; });
            pulsator->SetEnabled(true);
        }
    });
    On(cannon->SuperAimDeactivated, [this] {
        const vec3 place = catSkeleton->Owner().Position();
        for (const float side : {-30.0f, 30.0f})
            EffectPool::Instance().SpawnEffect("BubblePopSmoke", place + vec3(side, 100, 0), Owner().Layer());
        if (auto* pulsator = catSkeleton->Get<SkeletalColorPulsator>()) pulsator->SetEnabled(false);
        catSkeleton->SetSkinName("Normal");
    });
    mood = session->BallQueue().BallsLeftChanged.Subscribe([this] { MoodMayHaveChanged(); });
    session->Turn().CustomPieceMovement = [this](int segment, TWPiece& piece, vec3 from, vec3 to, float speed) {
        return MovePiece(segment, piece, from, to, speed);
    };
    catSkeleton->SetSkinName("Normal");
    PlayIdle();
    MoodMayHaveChanged();
}

void CannonOperator::LevelEnds() {
    mood.End();
    Weep(false);
    pose.End();
    session->Turn().CustomPieceMovement = nullptr;
}

void CannonOperator::MoodMayHaveChanged() {
    if (std::exchange(wasSad, IsSad()) != IsSad()) PlayIdle();
    Weep(session->BallQueue().BallsLeft() <= ballsToWeepOver);
}

void CannonOperator::Weep(bool isWeeping) {
    if (std::exchange(wasWeeping, isWeeping) == isWeeping) return;
    if (isWeeping)
        catSkeleton->PlayAnimation(trackOfTears, "Tears", true);
    else if (auto* state = catSkeleton->GetState())  // null when the puppet has no skeleton
        state->Clear(trackOfTears);
}

void CannonOperator::OnWaterHit() {
    catSkeleton->PlayAnimation(0, "WaterHit", false);
    catSkeleton->AddAnimationInQueue(0, IsSad() ? "Idle_sad" : "Idle", true, 1);
}

void CannonOperator::Cheer() {
    if (aimingState || !throwFiber.IsTerminated()) return;
    catSkeleton->PlayAnimation(0, "Celebration", false);
    catSkeleton->AddAnimationInQueue(0, IsSad() ? "Idle_sad" : "Idle", true);
}

Routine CannonOperator::PutOnGoggles() {
    if (auto* pulsator = catSkeleton->Get<SkeletalColorPulsator>()) pulsator->SetEnabled(false);
    catSkeleton->PlayAnimation(0, "OwlFlyIn", false);
    catSkeleton->AddAnimationInQueue(0, IsSad() ? "Idle_sad" : "Idle", true);
    co_yield FiberHelper::Wait(0.01f);
    catSkeleton->SetSkinName("Goggles");
}

// ---- Aiming

void CannonOperator::StartAiming(GameCannon::AimingState& aim) {
    aimingState = &aim;
    catSkeleton->PlayAnimation(0, IsSad() ? "Aim2" : "Aim", true);
    pose = catSkeleton->posed.Subscribe([this] { LeanWithAim(); });
    SoundDatabase::Instance().aim.Play();
}

void CannonOperator::EndAiming() {
    pose.End();
    aimingState = nullptr;
    if (throwFiber.IsTerminated()) PlayIdle();
}

// Turns the captain with the aim. His animation isn't played, but set to a time: its middle looks straight up, its ends
// look to the sides.
void CannonOperator::LeanWithAim() {
    const auto& main = aimingState->Main();
    const float speed = main.IsValidForShot() ? 20 : 5;
    lean += (main.direction.x - lean) * std::min(1.0f, Time::Delta() * speed);
    if (const auto entry = catSkeleton->Current()) {
        entry->SetTime(entry->endTime * (0.5f + 0.5f * lean));
        entry->loop = false;
    }
}

// ---- Throwing

void CannonOperator::SetHeldBallVisible(bool isVisible) const {
    for (const auto& child : ballBone->Children()) child->SetActive(isVisible);
}

Routine CannonOperator::Throw() {
    co_yield OnExit{[this] {
        if (auto* state = catSkeleton->GetState()) state->Clear(1);  // null when the puppet has no skeleton
        PlayIdle();
    }};
    SetHeldBallVisible(false);
    const std::string name = IsSad() ? "Throwsad" : "Throw";
    const float up = 1 - std::abs(lean);
    const auto straight = catSkeleton->PlayAnimation(0, name, false),
               aside = catSkeleton->PlayAnimation(1, name + (lean < 0 ? "2" : "3"), false);
    straight->weight = up;
    aside->weight = 1 - up;
    SoundDatabase::Instance().releaseForShot.Play();
    co_yield FiberHelper::Wait(std::max(0.0f, straight->endTime - 0.4f));
    SoundDatabase::Instance().pinkThrow.Play();
    SoundDatabase::Instance().shoot.Play();
    co_yield FiberAnimation::Animate(0.2f, [=](float t) {
        straight->weight = up + (1 - up) * t;
        aside->weight = (1 - up) * (1 - t);
    });
    co_yield FiberHelper::Wait(0.2f);
}

Routine CannonOperator::MovePiece(int segment, TWPiece& piece, vec3 from, vec3 to, float speed) {
    if (session->Powers().UseThreewayShot()) return FlyThreeway(&piece, from, to, speed, segment > 0);
    if (segment == 0) return Fly(&piece, from, to, speed);
    Run(SquashAtWall(&piece));
    return {};
}

Routine CannonOperator::SquashAtWall(TWPiece* piece) {
    const unsigned serial = piece->Serial();
    piece->Owner().SetLocalScale({0.85f, 1.15f, 1});
    co_yield Wait{0.06f};
    if (piece->Serial() == serial) piece->Owner().SetLocalScale(1);
}

Routine CannonOperator::StayInHand(TWPiece* piece) const {
    for (float time = 0; time < timeInHand; time += Time::Delta()) {
        piece->Owner().SetPosition(ballBone->Position());
        co_yield NextFrame{};
    }
}

// Moves the ball from the captain's hands onto the line of its shot. It is drawn in front of everything for the first
// half of the way.
Routine CannonOperator::Fly(TWPiece* piece, vec3 from, vec3 to, float speed) {
    SceneObject& object = piece->Owner();
    const Handle<ZSorter> sorter = piece->Get<ZSorter>();  // the ball may go with its level
    co_yield OnExit{[sorter] {
        if (sorter) sorter->SetEnabled(true);
    }};
    if (sorter) sorter->SetEnabled(false);
    const float boardZ = object.LocalPosition().z, handZ = object.Parent()->PointToLocal(ballBone->Position()).z;
    co_yield StayInHand(piece);
    const auto way = std::make_shared<WayOntoLine>(vec2(object.LocalPosition()), vec2(from), vec2(to));
    const unsigned serial = piece->Serial();
    co_yield FiberAnimation::Animate(glm::distance(from, to) / speed * 1.5f, throwCurve, [=, &object](float t) {
        if (piece->Serial() == serial) object.SetLocalPosition({way->At(t), t < 0.5f ? handZ : boardZ});
    });
}

// The three of a three-way shot sway about their lines, and leave a trail.
Routine CannonOperator::FlyThreeway(TWPiece* piece, vec3 from, vec3 to, float speed, bool isRebound) {
    SceneObject& object = piece->Owner();
    const float duration = glm::distance(from, to) / speed;
    if (auto* trail = dynamic_cast<ParticleTrailEffect*>(
            EffectPool::Instance().SpawnEffect("PollenTrailEffect", object.Position(), object.Layer()))) {
        trail->SetFollowObject(&object);
        trail->SetDuration(duration + 0.25f);
    }
    const Handle<ZSorter> sorter = piece->Get<ZSorter>();  // the ball may go with its level
    co_yield OnExit{[sorter] {
        if (sorter) sorter->SetEnabled(true);
    }};
    if (sorter) sorter->SetEnabled(false);
    const float boardZ = object.LocalPosition().z, handZ = object.Parent()->PointToLocal(ballBone->Position()).z;
    if (!isRebound) {
        if (auto* power = dynamic_cast<ComboPowerPiece*>(piece)) power->OnLaunch();
        co_yield StayInHand(piece);
    }

    const auto& visuals = LevelVisuals::Instance();
    const auto way = std::make_shared<WayOntoLine>(vec2(object.LocalPosition()), vec2(from), vec2(to));
    const vec2 direction = vec2(to - from) / std::max(glm::distance(from, to), 0.001f),
               aside(-direction.y, direction.x);
    const unsigned serial = piece->Serial();
    co_yield FiberAnimation::Animate(duration, isRebound ? Curve() : throwCurve, [=, &object, &visuals](float t) {
        if (piece->Serial() != serial) return;
        const vec2 onLine = way->At(t), before(object.LocalPosition());
        const vec2 place = onLine + aside * std::sin(glm::distance(onLine, vec2(to)) * visuals.tripleShotSwayRate) *
                                        visuals.tripleShotSwayDist;
        if (place != before) object.SetLocalAngle(DirectionToDegrees(place - before) - 90);
        object.SetLocalPosition({place, isRebound || t >= 0.5f ? boardZ : handZ});
    });
}
