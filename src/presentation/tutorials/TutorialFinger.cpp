#include "presentation/TutorialFinger.h"

#include "engine/input/Input.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/ViewAnimations.h"

void TutorialFinger::Describe(Description<TutorialFinger>& type) {
    type.Extends<Component>()
        .Field("fingerSpriteUp", &TutorialFinger::fingerSpriteUp)
        .Field("fingerSpriteDown", &TutorialFinger::fingerSpriteDown)
        .Field("fingerPing", &TutorialFinger::fingerPing)
        .Field("screen", &TutorialFinger::screen)
        .Field("wiggleCurve", &TutorialFinger::wiggleCurve)
        .Field("bigWiggleCurve", &TutorialFinger::bigWiggleCurve);
}

void TutorialFinger::Created() { fingerSpriteUp->Owner().SetActive(false); }

void TutorialFinger::Begin(vec3 place, std::shared_ptr<IShownTouch> shownTouch, bool slow, Routine waitFirst) {
    worldPos = {vec2(place), Owner().Position().z};
    touch = std::move(shownTouch);
    isSlow = slow;
    const bool isMirrored = place.x < -100, isFromAbove = place.y - screen->GetRectInWorldPos().y < 160;
    Owner().SetLocalScale({isMirrored ? -1 : 1, 1, 1});
    Owner().SetLocalRotation(RotationFromEuler({0, 0, !isFromAbove ? 0.0f : isMirrored ? 155.0f : -175.0f}));
    Owner().SetActive(true);
    UpdateFingerSprites(FingerState::Disabled);
    fiber.Start(Point(std::move(waitFirst)));
}

void TutorialFinger::End() {
    fiber.Terminate();
    Owner().SetActive(false);
}

void TutorialFinger::UpdateFingerSprites(FingerState state) {
    fingerSpriteUp->Owner().SetActive(state == FingerState::Up);
    fingerSpriteDown->Owner().SetActive(state == FingerState::Down);
    fingerPing->Owner().SetActive(state != FingerState::Disabled);
}

// The fiber is stepped twice a frame. The waits of its routine were chosen for that pace.
void TutorialFinger::Update() {
    fiber.Step();
    if (Input::WentDown(0)) fiber.Terminate();
    if (!Input::IsHeld(0)) {
        if (fiber.IsTerminated()) fiber.Start(Point({}));
        if (isTouching && touch) touch->Move(vec2(Owner().Position()));
    }
    fiber.Step();
}

void TutorialFinger::EndTouch() {
    isTouching = false;
    if (touch) touch->End();
}

Routine TutorialFinger::Point(Routine waitFirst) {
    if (waitFirst) {
        UpdateFingerSprites(FingerState::Disabled);
        co_yield waitFirst;
    }
    co_yield OnExit{[this] {
        UpdateFingerSprites(FingerState::Disabled);
        if (!Input::IsHeld(0)) EndTouch();
        isTouching = false;
    }};
    co_yield FiberHelper::Wait(0.5f);
    UpdateFingerSprites(FingerState::Up);
    Owner().SetPosition(worldPos);
    co_yield UIFiberAnimations::FadeAlpha(fingerSpriteUp, 0, 1, 0.2f);
    co_yield FiberHelper::Wait(0.5f);
    while (true) {
        UpdateFingerSprites(FingerState::Down);
        isTouching = true;
        if (touch) touch->Begin(vec2(Owner().Position()));
        fingerPing->Play();
        co_yield FiberHelper::Wait(0.5f);
        if (touch) {
            co_yield FiberAnimation::Animate(0, isSlow ? bigWiggleCurve : wiggleCurve,
                                             [this](float way) { Owner().SetPosition(worldPos + vec3(way, 0, 0)); });
        } else {
            co_yield FiberHelper::Wait(0.5f);
        }
        EndTouch();
        UpdateFingerSprites(FingerState::Up);
        co_yield FiberHelper::Wait(0.5f);
        co_yield FiberHelper::Wait(1);
    }
}
