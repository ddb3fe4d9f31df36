/*
 * Drives a shark along a way of marker objects while its skeleton plays the matching stretches of
 * one animation, and answers for a place when the bite comes there. SetCenter has to come before
 * the delays are asked for and before the shark swims: it sets movementDuration, which both use,
 * and fills the table of delays. The table is made by posing the real shark at moments of the
 * frenzy, with the same markers, frenzyCurve and double loop that MoveShark and AnimateShark use
 * later, so a change to one side has to be made on the other too.
 */
#include "levelplay/effects/FinalPowerHitEffect.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "presentation/SkeletalAnimationExtensions.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

using namespace SkeletalAnimationExtensions;

namespace {

constexpr const char* sharkAnimation = "animation";
constexpr int bakeSamples = 240;

}  // namespace

void FinalPowerHitEffect::Describe(Description<FinalPowerHitEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("baitPivot", &FinalPowerHitEffect::baitPivot)
        .Field("baitScaleCurve", &FinalPowerHitEffect::baitScaleCurve)
        .Field("sharkBaitLabel", &FinalPowerHitEffect::sharkBaitLabel)
        .Field("sharkPivot", &FinalPowerHitEffect::sharkPivot)
        .Field("movementStart", &FinalPowerHitEffect::movementStart)
        .Field("movementEnd", &FinalPowerHitEffect::movementEnd)
        .Field("frenzyStart", &FinalPowerHitEffect::frenzyStart)
        .Field("frenzyEnd", &FinalPowerHitEffect::frenzyEnd)
        .Field("moveOut", &FinalPowerHitEffect::moveOut)
        .Field("movementStartYPosWorld", &FinalPowerHitEffect::movementStartYPosWorld)
        .Field("movementSpeed", &FinalPowerHitEffect::movementSpeed)
        .Field("movementCurve", &FinalPowerHitEffect::movementCurve)
        .Field("moveToFrenzyCurve", &FinalPowerHitEffect::moveToFrenzyCurve)
        .Field("frenzyCurve", &FinalPowerHitEffect::frenzyCurve)
        .Field("moveOutCurve", &FinalPowerHitEffect::moveOutCurve)
        .Field("sharkSkeleton", &FinalPowerHitEffect::sharkSkeleton)
        .Field("collisionArea", &FinalPowerHitEffect::collisionArea)
        .Field("biteOffset", &FinalPowerHitEffect::biteOffset)
        .Field("baitRemoveTime", &FinalPowerHitEffect::baitRemoveTime)
        .Field("startPoppingDelay", &FinalPowerHitEffect::startPoppingDelay);
}

// ---- When it bites where

void FinalPowerHitEffect::SetCenter(vec3 center) {
    // The bait's world position is kept and written back, since moving the owner takes along what
    // hangs below it. Only x follows the center.
    const vec3 bait = baitPivot->Position(), place = Owner().Position();
    Owner().SetPosition({center.x, place.y, place.z});
    baitPivot->SetPosition(bait);
    // Comes after the owner has moved, because this height is meant in the world. MoveShark reads
    // the marker's local position later.
    const vec3 start = movementStart->Position();
    movementStart->SetPosition({start.x, movementStartYPosWorld, start.z});
    // A bait at y 300 with a start at -900 and a speed of 150 gives 1200 / 150 = 8 seconds, so a
    // higher bait means a longer swim at the same average speed.
    movementDuration = (bait.y - movementStartYPosWorld) / movementSpeed;
    // Done once, as the table holds shares of the frenzy and not seconds. If the calculation gave
    // up, the table is still empty and the next call tries again.
    if (normalizedCollisionDelays.empty()) CalculateCollisionDelays(bakeSamples);
}

float FinalPowerHitEffect::GetDelayFromWorldPos(vec3 place) const {
    // With a popping delay of 1, a swim of 8 and a frenzy of 4 seconds, a cell with the share 0.25
    // is bitten after 1 + 8 + 4 * 0.25 = 10 seconds. Without a table all places get 9.
    const float swim = startPoppingDelay + movementDuration;
    return normalizedCollisionDelays.empty()
               ? swim
               : swim + frenzyCurve.Length() * normalizedCollisionDelays[static_cast<std::size_t>(CellAt(place))];
}

int FinalPowerHitEffect::CellAt(vec3 place) const {
    // Local coordinates start at the middle of the area, so half the size is added to count from
    // its corner. The clamp brings places outside to the border cells: in an area 220 wide, x =
    // -115 gives column -1, which becomes 0, and x = 110 gives 22, which becomes 21.
    const vec2 size = collisionArea->Size(), inArea = vec2(collisionArea->Owner().PointToLocal(place)) + size / 2.0f;
    const int column = std::clamp(static_cast<int>(std::floor(inArea.x / size.x * gridWidth)), 0, gridWidth - 1);
    const int row = std::clamp(static_cast<int>(std::floor(inArea.y / size.y * gridHeight)), 0, gridHeight - 1);
    return column + row * gridWidth;
}

vec2 FinalPowerHitEffect::CenterOf(int cell) const {
    // The way back from CellAt: in an area 220 wide, cell 23 is column 1 of row 1, and its middle
    // lies at x = 1.5 * 10 - 110 = -95.
    const vec2 size = collisionArea->Size(), cellSize = size / vec2(gridWidth, gridHeight);
    return (vec2(cell % gridWidth, cell / gridWidth) + 0.5f) * cellSize - size / 2.0f;
}

void FinalPowerHitEffect::CalculateCollisionDelays(int samples) {
    SkeletalAnimation& shark = *sharkSkeleton;
    const float loopStart = GetEventTime(shark, sharkAnimation, "ActiveLoopStart"),
                loopEnd = GetEventTime(shark, sharkAnimation, "ActiveLoopEnd");
    const auto bites = GetEventTimings(shark, sharkAnimation, "Bite");
    const auto* head = shark.GetSkeleton() ? shark.GetSkeleton()->FindBone("Head") : nullptr;
    // Leaves before the table gets its size, so that GetDelayFromWorldPos finds it empty and falls
    // back to the swim alone.
    if (bites.empty() || loopStart < 0 || loopEnd < 0 || !head) return;

    const vec3 from = frenzyStart->LocalPosition(), to = frenzyEnd->LocalPosition();
    // From here on the visible shark itself is posed. Its pivot stays at the last bite tried,
    // until MoveShark starts it from movementStart.
    const auto entry = shark.PlayAnimation(0, sharkAnimation, false, true);
    normalizedCollisionDelays.assign(gridWidth * gridHeight, 0);
    std::vector<float> nearest(gridWidth * gridHeight, std::numeric_limits<float>::max());
    for (int i = 0; i <= samples; ++i) {
        // Share of the whole frenzy, from 0 to 1 with both ends. The shares 0.25 and 0.75 show the
        // same pose, halfway through the loop, but at different places on the way.
        const float part = static_cast<float>(i) / static_cast<float>(samples);
        // The shark plays its bites twice.
        const float time = loopStart + (loopEnd - loopStart) * std::fmod(2 * part, 1.0f);
        // Moments away from a bite don't count: for a bite at 0.5, times from about 0.43 to 0.57
        // do.
        if (std::ranges::none_of(bites, [&](float bite) { return std::abs(bite - time) < 1.0f / 15; })) continue;
        sharkPivot->SetLocalPosition(
            FiberAnimation::LerpNoClamp(from, to, frenzyCurve.Evaluate(part * frenzyCurve.Length())));
        entry->SetTime(time);
        // Poses the bones at the time just set without letting any pass, before PositionOf reads
        // the head.
        shark.Advance(0);
        const vec2 bite(collisionArea->Owner().PointToLocal(shark.PositionOf(*head) + vec3(biteOffset, 0)));
        for (int cell = 0; cell < gridWidth * gridHeight; ++cell) {
            const auto index = static_cast<std::size_t>(cell);
            const float distance = glm::distance(CenterOf(cell), bite);
            // On equal distance the earlier bite keeps the cell.
            if (distance >= nearest[index]) continue;
            nearest[index] = distance;
            normalizedCollisionDelays[index] = part;
        }
    }
}

// ---- The show

Routine FinalPowerHitEffect::AnimationLogic(EffectParameters) {
    sharkPivot->SetActive(false);
    baitPivot->SetActive(false);
    co_yield NextFrame{};
    baitPivot->SetActive(true);
    co_yield FiberAnimation::ScaleTransform(baitPivot, vec3(0), vec3(1), baitScaleCurve, 0.4f);
    sharkPivot->SetActive(true);
    // These run side by side, so the delays below count from the moment the shark appears, not
    // from the start of the effect.
    std::vector<Routine> show{MoveShark(), AnimateShark()};
    if (sharkBaitLabel) {
        show.push_back(FiberHelper::RunSerial(
            {FiberHelper::Wait(0.5f), FiberAnimation::ScaleTransform(sharkBaitLabel, sharkBaitLabel->LocalScale(),
                                                                     vec3(0), Curve::EaseInOut(0, 0, 1, 1), 0.4f)}));
    }
    show.push_back(FiberHelper::RunDelayed(baitRemoveTime, [this] { baitPivot->SetActive(false); }));
    // Starts the sound four seconds before the swim ends: after 4 seconds of a swim of 8. A swim
    // shorter than four seconds starts it almost at once.
    show.push_back(FiberHelper::RunDelayed(std::max(0.001f, movementDuration - 4),
                                           [] { SoundDatabase::Instance().tobbinFrenzy.Play(); }));
    co_yield FiberHelper::RunParallel(std::move(show));
    sharkPivot->SetActive(false);
}

Routine FinalPowerHitEffect::MoveShark() {
    // Each leg begins at the marker where the last one ended. The swim alone gets its time from
    // outside its curve, because that depends on where the bait lies.
    co_yield FiberAnimation::MoveLocalTransform(sharkPivot, movementStart->LocalPosition(),
                                                movementEnd->LocalPosition(), movementCurve, movementDuration);
    co_yield FiberAnimation::MoveLocalTransform(sharkPivot, movementEnd->LocalPosition(), frenzyStart->LocalPosition(),
                                                moveToFrenzyCurve, 0);
    co_yield FiberAnimation::MoveLocalTransform(sharkPivot, frenzyStart->LocalPosition(), frenzyEnd->LocalPosition(),
                                                frenzyCurve, 0);
    co_yield FiberAnimation::MoveLocalTransform(sharkPivot, frenzyEnd->LocalPosition(), moveOut->LocalPosition(),
                                                moveOutCurve, 0);
}

Routine FinalPowerHitEffect::AnimateShark() {
    // Keeps step with the first three legs of MoveShark by taking the same times. The 2 at the end
    // is the double loop that CalculateCollisionDelays reckons with.
    co_yield PlayTimeline(sharkSkeleton, sharkAnimation, "IdleStart", "IdleEnd", movementDuration);
    co_yield PlayTimeline(sharkSkeleton, sharkAnimation, "IdleEnd", "ActiveLoopStart", moveToFrenzyCurve.Length());
    co_yield PlayTimeline(sharkSkeleton, sharkAnimation, "ActiveLoopStart", "ActiveLoopEnd", frenzyCurve.Length(), 2);
}
