#include "map/avatars/PlayerAvatarMapLocation.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "runtime/FiberAnimation.h"
#include "ui/HeldInput.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"

void PlayerAvatarMapLocation::Describe(Description<PlayerAvatarMapLocation>& type) {
    type.Extends<Component>()
        .Field("topMargin", &PlayerAvatarMapLocation::topMargin)
        .Field("bottomMargin", &PlayerAvatarMapLocation::bottomMargin)
        .Field("heightOfAvatar", &PlayerAvatarMapLocation::heightOfAvatar)
        .Field("movementDuration", &PlayerAvatarMapLocation::movementDuration)
        .Field("animateInTarget", &PlayerAvatarMapLocation::animateInTarget)
        .Field("animateOutTarget", &PlayerAvatarMapLocation::animateOutTarget)
        .Field("movementCurve", &PlayerAvatarMapLocation::movementCurve)
        .Message("AvatarClicked", &PlayerAvatarMapLocation::AvatarClicked);
}

void PlayerAvatarMapLocation::Initialize(SagaAvatarController& avatars, UIScrollablePanel& panel) {
    isVisible = false;
    controller = &avatars;
    scrollPanel = &panel;
    changed = avatars.AvatarsChanged.Subscribe([this] { AvatarsChanged(); });
    AvatarsChanged();
}

void PlayerAvatarMapLocation::AvatarsChanged() {
    animationFiber.Terminate();
    if (avatarOnHud) avatarOnHud->Owner().Destroy();
    isVisible = isAnimatedIn = false;
    avatarOnHud = nullptr;
    avatarOnMap = controller->GetMeAvatar();
    if (!avatarOnMap) return;
    SceneObject& copy = SceneObject::Clone(avatarOnMap->Owner(), &Owner());
    copy.SetLayerOfTree(Owner().Layer());
    avatarOnHud = &copy.Need<MapAvatar>();
    avatarOnHud->Initialize(*controller, avatarOnMap->User());
    SceneObject* frame = avatarOnHud->FramePivot() ? avatarOnHud->FramePivot() : &copy;
    SceneObject& button = SceneObject::Create("button", frame);
    button.SetLayer(Owner().Layer());
    button.SetLocalPosition({0, 0, -1});
    button.Add<BoxCollider>().size = vec3(GetElementSize(*frame), 1);
    button.Add<UIButton>().receiver = {&Owner(), "AvatarClicked"};
    copy.SetActive(false);
}

void PlayerAvatarMapLocation::Disabled() {
    animationFiber.Terminate();
    focusFiber.Terminate();
}

void PlayerAvatarMapLocation::Update() {
    if (avatarOnMap && avatarOnHud && scrollPanel) {
        const auto heightInPanel = [&](float height) {
            return scrollPanel->Owner().PointToLocal(avatarOnMap->Owner().PointToWorld({0, height, 0})).y;
        };
        const float half = scrollPanel->Size().y / 2;
        const bool isOut =
            heightInPanel(-heightOfAvatar) > half - topMargin || heightInPanel(heightOfAvatar) < bottomMargin - half;
        // While the map moves by itself, the copy of the face isn't needed.
        secondsOut = isOut && !UICamera::InputDisabled() ? secondsOut + Time::Delta() : 0;
        if (!isOut || secondsOut > 0.3f) SetVisible(isOut);
        if (isAnimatedIn) Place(vec2(animateInTarget->Position()));
    }
    animationFiber.Step();
    focusFiber.Step();
}

void PlayerAvatarMapLocation::SetVisible(bool visible) {
    if (visible == isVisible) return;
    isVisible = visible;
    if (focusFiber.IsTerminated()) animationFiber.Start(visible ? AnimateIn() : AnimateOut());
}

void PlayerAvatarMapLocation::Place(vec2 world) {
    SceneObject& copy = avatarOnHud->Owner();
    copy.SetPosition({world.x, world.y, copy.Position().z});
}

Routine PlayerAvatarMapLocation::AnimateIn() {
    avatarOnHud->Owner().SetActive(true);
    avatarOnHud->StandAbove();
    co_yield FiberAnimation::Animate(movementDuration, movementCurve, [this](float part) {
        if (!avatarOnMap || !avatarOnHud) return;
        const vec2 from(avatarOnMap->Owner().Position()), to(animateInTarget->Position());
        Place(from + (to - from) * std::clamp(part, 0.0f, 1.0f));
    });
    isAnimatedIn = true;
}

Routine PlayerAvatarMapLocation::AnimateOut() {
    isAnimatedIn = false;
    avatarOnHud->StandBeside(avatarOnMap->Owner().LocalPosition());
    co_yield FiberAnimation::Animate(movementDuration, movementCurve, [this](float part) {
        if (!avatarOnMap || !avatarOnHud) return;
        const vec2 from(animateInTarget->Position()), to(avatarOnMap->Owner().Position());
        Place(from + (to - from) * std::clamp(part, 0.0f, 1.0f));
    });
    if (avatarOnHud) avatarOnHud->Owner().SetActive(false);
}

Routine PlayerAvatarMapLocation::LeaveSideways() {
    isAnimatedIn = false;
    const vec2 from(avatarOnHud->Owner().Position());
    co_yield FiberAnimation::Animate(movementDuration, movementCurve, [this, from](float part) {
        if (avatarOnHud) Place(from + (vec2(animateOutTarget->Position()) - from) * part);
    });
    if (avatarOnHud) avatarOnHud->Owner().SetActive(false);
}

void PlayerAvatarMapLocation::AvatarClicked() {
    if (!focusFiber.IsTerminated() || !avatarOnMap) return;
    animationFiber.Start(LeaveSideways());
    focusFiber.Start(ScrollToAvatar());
}

Routine PlayerAvatarMapLocation::ScrollToAvatar() {
    const HeldInput held;
    const float from = scrollPanel->ActualScrollOffset().y, to = -avatarOnMap->Owner().LocalPosition().y;
    scrollStarted.Raise(std::abs(from - to));
    co_yield FiberAnimation::Animate(1, movementCurve, [this, from, to](float part) {
        if (scrollPanel) scrollPanel->SetScroll({0, from + (to - from) * std::clamp(part, 0.0f, 1.0f)});
    });
    scrollEnded.Raise();
}
