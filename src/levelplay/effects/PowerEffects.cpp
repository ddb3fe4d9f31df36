/*
 * Plays the pictures of the powers as routines: AnimationLogic starts curve animations and
 * movements side by side and ends when the longest is over. The ladybird and the mouse move frame
 * by frame, with delays, speeds and edges taken from PowerPrimitives rather than from fields of
 * the template, so their timing is changed there. Several effects first put back colour, scale or
 * emission, because a run leaves its objects faded, shrunk or grown.
 */
#include "levelplay/effects/PowerEffects.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"
#include "levelplay/cannon/PowerPrimitives.h"
#include "levelplay/effects/Butterflies.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

using FiberAnimation::LerpNoClamp;
using PowerPrimitives::LadyBirdFlight;
using PowerPrimitives::MouseRun;

namespace {

// Reaches the particle systems in the whole tree. Switching off stops new particles, while those
// already out live on, which is why callers wait a little afterwards.
void SetEmission(const SceneObject& object, bool isOn) {
    for (ParticleSystem* particles : object.GetAllInTree<ParticleSystem>()) particles->SetEmission(isOn);
}

// Curves may swing beyond their ends; an alpha of 1.2 counts as 1.
Color WhiteWithAlpha(float alpha) { return Color::white.WithAlpha(std::clamp(alpha, 0.0f, 1.0f)); }

}  // namespace

void ArrivalBubble::Describe(Description<ArrivalBubble>& type) {
    type.Field("sprites", &ArrivalBubble::sprites)
        .Field("scale", &ArrivalBubble::scale)
        .Field("alpha", &ArrivalBubble::alpha);
}

Routine ArrivalBubble::Show() const {
    // Two routines for each sprite, one for scale and one for alpha, so the bubble is done when
    // the longer of the two curves is.
    std::vector<Routine> all;
    for (const auto& sprite : sprites) {
        all.push_back(FiberAnimation::ScaleTransform(&sprite->Owner(), vec3(0), vec3(1), scale, 0));
        all.push_back(FiberAnimation::Animate(0, alpha, [sprite](float t) { sprite->SetColor(WhiteWithAlpha(t)); }));
    }
    co_yield FiberHelper::RunParallel(std::move(all));
}

// ---- The ladybird

void LadyBirdVerticalEffect::Describe(Description<LadyBirdVerticalEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("m_LadyBirdSkeleton", &LadyBirdVerticalEffect::m_LadyBirdSkeleton)
        .Field("bubble", &LadyBirdVerticalEffect::bubble)
        .Field("m_WingTrails", &LadyBirdVerticalEffect::m_WingTrails);
}

Routine LadyBirdVerticalEffect::AnimationLogic(EffectParameters parameters) {
    // The first parameter is the height to climb, or 150 if none is given.
    co_yield FiberHelper::RunParallel({Fly(Parameter<float>(parameters, 0, 150)), bubble.Show()});
}

// Draws the trails, which hang below the wings.
void LadyBirdVerticalEffect::SetWingTrail(float length, float opacity) {
    // Keeps the sprite from getting a height of zero or less.
    length = std::max(0.01f, length);
    for (const auto& trail : m_WingTrails) {
        trail->SetColor(WhiteWithAlpha(opacity * 0.7f));
        trail->SetSize({trail->Size().x, length});
        const vec3 place = trail->Owner().LocalPosition();
        // The sprite grows both ways from its middle, so it moves down by half its length to keep
        // its upper end at the wing: a trail of 80 sits at y = -40.
        trail->Owner().SetLocalPosition({place.x, -length / 2, place.z});
    }
}

Routine LadyBirdVerticalEffect::Fly(float travelDistance) {
    // Sways 18 to 22 units to either side. The rate counts by units climbed and not by seconds, so
    // the path has the same shape at any frame rate; at 0.02 a full sway takes about 314 units.
    // Its sign decides to which side the ladybird goes first.
    const float swayRange = GlobalRandom::Range(0.9f, 1.1f) * 20;
    const float swayRate = GlobalRandom::Range(0.9f, 1.1f) * (GlobalRandom::Range(0, 100) > 50 ? -0.02f : 0.02f);
    m_LadyBirdSkeleton->SetColor(Color::white);
    SetWingTrail(0, 1);
    SetEmission(Owner(), false);
    Owner().SetLocalAngle(0);
    m_LadyBirdSkeleton->PlayAnimation(0, "Bubble_Out", false);
    co_yield FiberHelper::Wait(LadyBirdFlight::delayBeforeMovement);

    m_LadyBirdSkeleton->PlayAnimation(0, "Fly_Loop", true);
    SetEmission(Owner(), true);
    const vec3 start = Owner().LocalPosition();
    // On a climb of 500 the ladybird fades over the last 100 units, and emission stops for the
    // last 150.
    const float fadeDistance = 0.2f * travelDistance, particleEndDistance = 0.3f * travelDistance;
    float climbed = 0, speed = LadyBirdFlight::startSpeed, angle = 0;
    while (climbed < travelDistance) {
        // The cap makes the last step end exactly at the top, where the opacity is 0. With a
        // distance of 0 the loop is skipped, so fadeDistance is never a zero divisor.
        climbed = std::min(climbed + speed * Time::Delta(), travelDistance);
        speed += LadyBirdFlight::acceleration * Time::Delta();
        const vec3 before = Owner().LocalPosition(),
                   now = start + vec3(std::sin(swayRate * climbed) * swayRange, climbed, 0);
        // A frame in which no time passes gives no direction, so the old angle stays. Taking off
        // 90 makes a straight climb angle 0, and going nine tenths of the way softens the turns:
        // from 0 towards 10 it reaches 9.
        if (now != before) angle = LerpNoClamp(angle, DirectionToDegrees(vec2(now - before)) - 90, 0.9f);
        Owner().SetLocalAngle(angle);
        Owner().SetLocalPosition(now);
        const float left = travelDistance - climbed, opacity = left < fadeDistance ? left / fadeDistance : 1;
        m_LadyBirdSkeleton->SetColor(WhiteWithAlpha(opacity));
        // The trail grows twice as fast as the ladybird climbs, so after 100 units it is 200 long.
        SetWingTrail(2 * climbed, opacity);
        if (left < particleEndDistance) SetEmission(Owner(), false);
        co_yield NextFrame{};
    }
    m_LadyBirdSkeleton->SetColor(WhiteWithAlpha(0));
    SetEmission(Owner(), false);
    co_yield FiberHelper::Wait(1);  // for what it left behind
}

// ---- The mouse

void WindUpMouseEffect::Describe(Description<WindUpMouseEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("m_MouseSkeleton", &WindUpMouseEffect::m_MouseSkeleton)
        .Field("bubble", &WindUpMouseEffect::bubble)
        .Field("m_MouseScaleCurve", &WindUpMouseEffect::m_MouseScaleCurve)
        .Field("m_MouseStartScale", &WindUpMouseEffect::m_MouseStartScale)
        .Field("m_MouseEndScale", &WindUpMouseEffect::m_MouseEndScale);
}

Routine WindUpMouseEffect::AnimationLogic(EffectParameters) {
    const vec3 start(m_MouseStartScale, m_MouseStartScale, 1), end(m_MouseEndScale, m_MouseEndScale, 1);
    // The growing takes exactly the delay before the run, so the mouse has its end scale when it
    // sets off.
    co_yield FiberHelper::RunParallel(
        {Run(), bubble.Show(),
         FiberAnimation::ScaleTransform(&m_MouseSkeleton->Owner(), start, end, m_MouseScaleCurve,
                                        MouseRun::delayBeforeMovement)});
}

Routine WindUpMouseEffect::Run() {
    SetEmission(Owner(), false);
    m_MouseSkeleton->SetColor(Color::white);
    m_MouseSkeleton->PlayAnimation(0, "Left_Loop_Intro", false, true);
    co_yield NextFrame{};
    EffectPool::Instance().SpawnEffect("WindUpMousePopEffect", Owner().Position(), Owner().Layer());
    co_yield FiberHelper::Wait(MouseRun::delayBeforeMovement);

    m_MouseSkeleton->PlayAnimation(0, "Left_Loop", true);
    SetEmission(Owner(), true);
    // Set once for both runs: RunTo goes on speeding up this field, so the mouse keeps its speed
    // through the turn.
    speed = MouseRun::startSpeed;
    co_yield RunTo(MouseRun::leftEdge, -1);
    m_MouseSkeleton->PlayAnimation(0, "Turn_L_to_R", false);
    // Waits in the queue until the turn has played, while RunTo already moves the mouse to the
    // right.
    m_MouseSkeleton->AddAnimationInQueue(0, "Right_Loop", true);
    co_yield RunTo(MouseRun::rightEdge, 1);
    m_MouseSkeleton->SetColor(WhiteWithAlpha(0));
    SetEmission(Owner(), false);
    co_yield FiberHelper::Wait(0.5f);
}

Routine WindUpMouseEffect::RunTo(float edge, float direction) {
    const vec3 start = Owner().LocalPosition();
    // Multiplying by the direction, -1 or 1, gives the distance left on either way. Running left
    // to -200, x = -190 has 10 left; a step of 15 leads to -205, which is 5 too far, and x is set
    // back to -200. A mouse already at the edge or beyond doesn't move.
    for (float x = start.x; (edge - x) * direction > 0;) {
        x += speed * direction * Time::Delta();
        speed += MouseRun::acceleration * Time::Delta();
        if ((edge - x) * direction < 0) x = edge;
        Owner().SetLocalPosition({x, start.y, start.z});
        co_yield NextFrame{};
    }
}

// ---- Pops

void ShockWaveEffect::Describe(Description<ShockWaveEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("m_Delay", &ShockWaveEffect::m_Delay)
        .Field("m_ScaleCurve", &ShockWaveEffect::m_ScaleCurve)
        .Field("m_AlphaCurve", &ShockWaveEffect::m_AlphaCurve)
        .Field("m_Sprites", &ShockWaveEffect::m_Sprites)
        .Field("tintColour", &ShockWaveEffect::tintColour);
}

Routine ShockWaveEffect::AnimationLogic(EffectParameters) {
    // Hides the ring during the delay, as an earlier run leaves it at its full scale.
    Owner().SetLocalScale(0);
    for (const auto& sprite : m_Sprites) sprite->SetColor(WhiteWithAlpha(0));
    co_yield FiberHelper::Wait(m_Delay);
    co_yield FiberHelper::RunParallel({FiberAnimation::ScaleTransform(&Owner(), vec3(0), vec3(1), m_ScaleCurve, 0),
                                       FiberAnimation::Animate(0, m_AlphaCurve, [this](float t) {
                                           // The curve's value replaces the alpha of the tint; it
                                           // isn't multiplied with it.
                                           for (const auto& sprite : m_Sprites)
                                               sprite->SetColor(tintColour.WithAlpha(t));
                                       })});
}

void ButterflyPopEffect::Blast::Describe(Description<Blast>& type) {
    type.Field("sprite", &Blast::sprite)
        .Field("scale", &Blast::scale)
        .Field("alpha", &Blast::alpha)
        .Field("turnsPerSecond", &Blast::turnsPerSecond);
}
void ButterflyPopEffect::Describe(Description<ButterflyPopEffect>& type) {
    // The data calls this field blast, though the member is blasts.
    type.Extends<SpawnedEffect>()
        .Field("blast", &ButterflyPopEffect::blasts)
        .Field("m_numButterflies", &ButterflyPopEffect::m_numButterflies)
        .Field("particleLifeMin", &ButterflyPopEffect::particleLifeMin)
        .Field("particleLifeMax", &ButterflyPopEffect::particleLifeMax);
}

Routine ButterflyPopEffect::AnimationLogic(EffectParameters) {
    std::vector<Routine> all{ReleaseButterflies()};
    for (const Blast& blast : blasts) {
        SceneObject& object = blast.sprite->Owner();
        all.push_back(FiberAnimation::ScaleTransform(&object, vec3(0), vec3(1), blast.scale, 0));
        all.push_back(FiberAnimation::Animate(0, blast.alpha, [&blast, &object, turnsLeft = 0.0f](float t) mutable {
            blast.sprite->SetColor(WhiteWithAlpha(t));
            // Counts up in spite of its name, and the blast jumps at 1: with 10 turns per second
            // and frames of 0.05 seconds, on every second frame. The rest is dropped, so there is
            // at most one jump per frame, and with 0 turns there is none.
            turnsLeft += blast.turnsPerSecond * Time::Delta();
            if (turnsLeft < 1) return;
            turnsLeft = 0;
            object.SetLocalAngle(GlobalRandom::Range(0.0f, 360.0f));
        }));
    }
    co_yield FiberHelper::RunParallel(std::move(all));
}

Routine ButterflyPopEffect::ReleaseButterflies() {
    co_yield FiberHelper::Wait(GlobalRandom::Range(0.3f, 0.4f));
    for (int i = 0; i < m_numButterflies; ++i) {
        // Isn't brought to length 1, so butterflies differ in speed more than the factor says:
        // from near 0 up to about 424, for a corner direction times 300.
        const vec2 direction(GlobalRandom::Range(-1.0f, 1.0f), GlobalRandom::Range(-1.0f, 1.0f));
        ButterflyParticlePool::TriggerButterfly(Owner().Position(),
                                                GlobalRandom::Range(particleLifeMin, particleLifeMax),
                                                direction * GlobalRandom::Range(100.0f, 300.0f));
        co_yield FiberHelper::Wait(GlobalRandom::Range(0.0f, 0.1f));
    }
    // The butterflies belong to the pool and don't need this effect for their flight.
    co_yield FiberHelper::Wait(1);
}

// ---- A cat is full

void CatPowerReadyEffect::Describe(Description<CatPowerReadyEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("label", &CatPowerReadyEffect::label)
        .Field("pop", &CatPowerReadyEffect::pop)
        .Field("blink", &CatPowerReadyEffect::blink)
        .Field("numBlinks", &CatPowerReadyEffect::numBlinks)
        .Field("powercatReadyTravel", &CatPowerReadyEffect::powercatReadyTravel);
}

Routine CatPowerReadyEffect::AnimationLogic(EffectParameters parameters) {
    const auto color = Parameter<MatchFlag>(parameters, 1);
    const auto target = Parameter<Handle<SceneObject>>(parameters, 2);
    label->SetText(Parameter<std::string>(parameters, 0));
    label->SetColor(LevelVisuals::Instance().GetAimColorFromMatchColor(color));
    Owner().SetLocalScale(1);
    // Read before the pop and the blinks, so a target that moves meanwhile isn't followed. Without
    // a target the label shrinks where it is.
    const vec3 destination = target ? target->Position() : Owner().Position();
    if (!pop.IsEmpty()) co_yield FiberAnimation::ScaleTransform(&label->Owner(), vec3(0), vec3(1), pop, 0);
    for (int i = 0; i < numBlinks; ++i)
        co_yield FiberAnimation::Animate(0, blink, [this](float t) { label->SetAlpha(t); });
    // The blink curve may end at another alpha, and the flight should show the label fully.
    label->SetAlpha(1);
    // Keeps its own depth on the way and takes only x and y from the target.
    co_yield FiberHelper::RunParallel(
        {FiberAnimation::MoveTransform(&Owner(), Owner().Position(), {vec2(destination), Owner().Position().z},
                                       powercatReadyTravel, 0),
         FiberAnimation::ScaleTransform(&Owner(), vec3(1), vec3(0.2f), powercatReadyTravel, 0)});
}
