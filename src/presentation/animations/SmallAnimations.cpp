#include "presentation/SmallAnimations.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/app/Time.h"
#include "engine/scene/NeedsComponent.h"
#include "runtime/Random.h"
#include "ui/UICamera.h"
#include "ui/UISprite.h"

namespace {

constexpr float circle = 2 * std::numbers::pi_v<float>;

// Swings from 0 to 1 and back. A higher power makes the peak sharper.
float Swing(double angle, float power) { return std::pow(0.5f + 0.5f * static_cast<float>(std::sin(angle)), power); }

}  // namespace

// ---- Places

void BounceAnimation::Describe(Description<BounceAnimation>& type) {
    type.Extends<Component>()
        .Field("phasePerPos", &BounceAnimation::phasePerPos)
        .Field("randomPhase", &BounceAnimation::randomPhase)
        .Field("inheritLocalPos", &BounceAnimation::inheritLocalPos)
        .Field("delay", &BounceAnimation::delay)
        .Field("bouncesLeft", &BounceAnimation::bouncesLeft)
        .Field("endless", &BounceAnimation::endless)
        .Field("axis", &BounceAnimation::axis)
        .Field("frequency", &BounceAnimation::frequency)
        .Field("bias", &BounceAnimation::bias);
}

void BounceAnimation::Started() {
    if (inheritLocalPos) orgPos = Owner().LocalPosition();
    if (randomPhase) bouncesLeft += GlobalRandom::Value();
}

void BounceAnimation::Update() {
    if (frequency <= 0) return;
    if (delay > 0) {
        delay -= Time::Delta();
        return;
    }
    if (bouncesLeft <= 0 && !endless) return;
    const vec3 place = Owner().Position();
    const float phase = phasePerPos ? place.x + place.y : 0;
    const float height = std::pow(0.5f - 0.5f * std::cos(phase + circle * bouncesLeft), bias);
    Owner().SetLocalPosition(orgPos + Owner().LocalRotation() * (axis * height));
    bouncesLeft -= Time::Delta() * frequency;
    if (bouncesLeft > 0 || endless) return;
    bouncesLeft = 0;
    Owner().SetLocalPosition(orgPos);
}

void WaterBobbing::Describe(Description<WaterBobbing>& type) {
    type.Extends<Component>()
        .Field("speed", &WaterBobbing::speed)
        .Field("mag", &WaterBobbing::mag)
        .Field("rotSpeed", &WaterBobbing::rotSpeed)
        .Field("rotMag", &WaterBobbing::rotMag);
}

void WaterBobbing::Started() {
    phase = GlobalRandom::Value() * circle;
    orgRot = Owner().LocalRotation();
}

// The layout may move the object when the window changes, so each step only adds its own part of the way.
void WaterBobbing::LateUpdate() {
    const float before = std::exchange(height, static_cast<float>(std::sin(phase + Time::Now() * speed)) * mag);
    Owner().SetLocalPosition(Owner().LocalPosition() + vec3(0, height - before, 0));
    Owner().SetLocalRotation(RotationFromEuler(vec3(0, 0, std::cos(phase + Time::Now() * rotSpeed) * rotMag)) * orgRot);
}

void StepAsideWhileHeld::Describe(Description<StepAsideWhileHeld>& type) {
    type.Extends<Component>()
        .Field("way", &StepAsideWhileHeld::way)
        .Field("curve", &StepAsideWhileHeld::curve)
        .Field("patience", &StepAsideWhileHeld::patience);
}

void StepAsideWhileHeld::Started() {
    time = curve.Length();
    Owner().SetLocalPosition(Owner().LocalPosition() + way * curve.Evaluate(time));
}

// The layout may move the object meanwhile, so each step only adds its own part of the way.
void StepAsideWhileHeld::Update() {
    heldFor = UICamera::InputDisabled() ? heldFor + Time::UnscaledDelta() : 0;
    const float before = time, step = Time::UnscaledDelta();
    const bool isAway = heldFor > (time > 0 ? 0 : patience);  // an object that isn't there yet stays away without delay
    time = std::clamp(time + (isAway ? step : -step), 0.0f, curve.Length());
    if (time != before)
        Owner().SetLocalPosition(Owner().LocalPosition() + way * (curve.Evaluate(time) - curve.Evaluate(before)));
}

void MovementAnimation::Describe(Description<MovementAnimation>& type) {
    type.Extends<Component>()
        .Field("curve", &MovementAnimation::curve)
        .Field("speed", &MovementAnimation::speed)
        .Field("offset", &MovementAnimation::offset)
        .Field("nodes", &MovementAnimation::nodes)
        .Field("yMovementOffset", &MovementAnimation::yMovementOffset);
}

void MovementAnimation::Enabled() {
    spline = std::make_unique<Spline2>();
    for (const auto& node : nodes) {
        if (node) spline->nodes.emplace_back(node->LocalPosition());
    }
    spline->Calculate();
}

void MovementAnimation::Update() {
    const vec2 place = spline->Evaluate(spline->FullLength() * curve.Evaluate(progress + offset));
    Owner().SetLocalPosition({place.x, yMovementOffset + place.y, Owner().LocalPosition().z});
    progress += Time::Delta() * speed;
}

// ---- Turns

void RotationAnimation::Describe(Description<RotationAnimation>& type) {
    type.Extends<Component>()
        .Field("xDegreesPerSecond", &RotationAnimation::xDegreesPerSecond)
        .Field("yDegreesPerSecond", &RotationAnimation::yDegreesPerSecond)
        .Field("zDegreesPerSecond", &RotationAnimation::zDegreesPerSecond)
        .Field("localSpace", &RotationAnimation::localSpace);
}

void RotationAnimation::Update() {
    const quat step = RotationFromEuler(vec3(xDegreesPerSecond, yDegreesPerSecond, zDegreesPerSecond) * Time::Delta());
    if (localSpace)
        Owner().SetLocalRotation(Owner().LocalRotation() * step);
    else
        Owner().SetRotation(Owner().Rotation() * step);
}

void StepRotator::Describe(Description<StepRotator>& type) {
    type.Extends<Component>().Field("speed", &StepRotator::speed).Field("steps", &StepRotator::steps);
}

void StepRotator::Update() {
    zrotate += speed * Time::Delta();
    const int step = steps > 0 ? 360 / steps : 0;
    const double angle = step > 0 ? step * std::nearbyint(zrotate / step) : zrotate;
    Owner().SetLocalAngle(static_cast<float>(std::fmod(angle, 360)));
}

// ---- Sizes and colours

void ScalePulsator::Describe(Description<ScalePulsator>& type) {
    type.Extends<Component>()
        .Field("pulsate", &ScalePulsator::pulsate)
        .Field("speed", &ScalePulsator::speed)
        .Field("power", &ScalePulsator::power)
        .Field("randomPhase", &ScalePulsator::randomPhase)
        .Field("scaleInfluence", &ScalePulsator::scaleInfluence);
}

void ScalePulsator::Started() {
    originalScale = Owner().LocalScale();
    if (randomPhase) elapsed = GlobalRandom::Value() * circle;
}

void ScalePulsator::Update() {
    if (!pulsate) return Owner().SetLocalScale(originalScale);
    const float wave = Swing(circle * elapsed * speed, power);
    elapsed += Time::Delta();
    Owner().SetLocalScale((vec3(1) + scaleInfluence * wave) * originalScale);
}

void ColorPulsator::Describe(Description<ColorPulsator>& type) {
    type.Extends<Component>()
        .Field("speed", &ColorPulsator::speed)
        .Field("bias", &ColorPulsator::bias)
        .Field("phase", &ColorPulsator::phase)
        .Field("colorA", &ColorPulsator::colorA)
        .Field("colorB", &ColorPulsator::colorB);
}

void ColorPulsator::Enabled() {
    colorA = startColor = Owner().Need<UIWidget>().GetColor();
    elapsed = 0;
}
void ColorPulsator::Disabled() { Owner().Need<UIWidget>().SetColor(startColor); }

void ColorPulsator::Update() {
    const float wave = Swing(circle * (phase + elapsed * speed), bias);
    elapsed += Time::Delta();
    Owner().Need<UIWidget>().SetColor(Lerp(colorA, colorB, wave));
}

// ---- Stars

void DizzyStars::Describe(Description<DizzyStars>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<UIElement>()})
        .Field("speed", &DizzyStars::speed)
        .Field("spriteName", &DizzyStars::spriteName)
        .Field("atlas", &DizzyStars::atlas)
        .Field("numStars", &DizzyStars::numStars)
        .Field("spriteSize", &DizzyStars::spriteSize)
        .Message("Initialize", &DizzyStars::Initialize);
}

void DizzyStars::Initialize() {
    for (int i = static_cast<int>(sprites.size()); i < numStars; ++i) {
        SceneObject& star = SceneObject::Create(fmt::format("{}", i), &Owner());
        star.SetLayer(Owner().Layer());
        auto& sprite = star.Add<UISprite>();
        sprite.SetAtlas(atlas);
        sprite.SetSpriteName(spriteName);
        sprite.SetSize({1, 1});  // the object's scale makes it as large as it should be
        sprites.emplace_back(&sprite);
    }
}

void DizzyStars::Update() {
    const vec3 radius(Owner().Need<UIElement>().Size() / 2.0f, 0.1f);
    for (std::size_t i = 0; i < sprites.size(); ++i) {
        SceneObject& star = sprites[i]->Owner();
        star.SetLocalScale(spriteSize);
        const double angle = circle * static_cast<float>(i) / static_cast<float>(sprites.size()) + speed * Time::Now();
        star.SetLocalPosition(vec3(std::sin(angle), std::cos(angle), std::cos(angle)) * radius);
    }
}
