#include "ui/ViewAnimations.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/SafeArea.h"
#include "ui/UIViewManager.h"
#include "ui/UIWidget.h"

using FiberAnimation::LerpNoClamp;

namespace {

constexpr vec3 squashed{1.2f, 0.85f, 1};

vec3 AwayFrom(ViewAnimatorSlideIn::Mode mode, vec2 distance) {
    switch (mode) {
        case ViewAnimatorSlideIn::Mode::Up:
            return {0, distance.y, 0};
        case ViewAnimatorSlideIn::Mode::Down:
            return {0, -distance.y, 0};
        case ViewAnimatorSlideIn::Mode::Left:
            return {-distance.x, 0, 0};
        case ViewAnimatorSlideIn::Mode::Right:
            return {distance.x, 0, 0};
    }
    return vec3(0);
}

}  // namespace

void ViewAnimatorCurves::CurveSet::Describe(Description<CurveSet>& type) {
    type.Field("name", &CurveSet::name)
        .Field("In", &CurveSet::In)
        .Field("Out", &CurveSet::Out)
        .Field("InScale", &CurveSet::InScale)
        .Field("OutScale", &CurveSet::OutScale);
}
const ViewAnimatorCurves::CurveSet* ViewAnimatorCurves::GetCurve(const std::string& name) {
    static std::shared_ptr<ViewAnimatorCurves> asset;
    if (!asset) asset = Resources::Load<ViewAnimatorCurves>("UI/ViewAnimatorCurves");
    if (!asset) return nullptr;
    const auto found = std::ranges::find(asset->curves, name, &CurveSet::name);
    return found == asset->curves.end() ? nullptr : &*found;
}

// ---- Animators

void ViewAnimatorSlideIn::Describe(Description<ViewAnimatorSlideIn>& type) {
    type.Extends<UIViewAnimator>()
        .Field("mode", &ViewAnimatorSlideIn::mode)
        .Field("delay", &ViewAnimatorSlideIn::delay)
        .Field("skipOnTap", &ViewAnimatorSlideIn::skipOnTap)
        .Field("curveId", &ViewAnimatorSlideIn::curveId)
        .Field("animateParent", &ViewAnimatorSlideIn::animateParent)
        .Message("ViewWillAppear", &ViewAnimatorSlideIn::ViewWillAppear)
        .Message("ViewDidDisappear", &ViewAnimatorSlideIn::ViewDidDisappear);
}

SceneObject& ViewAnimatorSlideIn::AnimatingTransform() const {
    return animateParent && Owner().Parent() ? *Owner().Parent() : Owner();
}

void ViewAnimatorSlideIn::ViewWillAppear() {
    orgLocalPos = AnimatingTransform().LocalPosition();
    curve = ViewAnimatorCurves::GetCurve(curveId);
}

// The view slides as far as the window is large, and a bit further.
vec3 ViewAnimatorSlideIn::GetDestination() const {
    const UICamera* camera = UIViewManager::Instance().FindCameraFromObjectLayer(Owner().Layer());
    if (!camera) return vec3(0);
    const float height = 2 * camera->CachedCamera().orthographicSize;
    return AnimatingTransform().LocalPosition() +
           AwayFrom(mode, vec2(height * camera->CachedCamera().Aspect(), height) * GetWindowInScreens() + 100.0f);
}

Routine ViewAnimatorSlideIn::Move(vec3 from, vec3 to, Curve way, Curve squash) {
    SceneObject& moved = AnimatingTransform();
    std::vector<Routine> both{FiberAnimation::MoveLocalTransform(&moved, from, to, std::move(way), 0)};
    if (!squash.IsEmpty())
        both.push_back(FiberAnimation::ScaleTransform(&moved, vec3(1), squashed, std::move(squash), 0));
    co_yield FiberHelper::RunParallel(std::move(both));
}

// Without curves the view is in its place at once.
Routine ViewAnimatorSlideIn::AnimateIn() {
    SceneObject& moved = AnimatingTransform();
    const vec3 outOfView = GetDestination();
    if (curve) moved.SetLocalPosition(outOfView);
    auto buttons = moved.GetAllInTree<AnimatedButton>();
    std::ranges::stable_sort(buttons, {}, [](const AnimatedButton* button) {
        const vec3 place = button->Owner().Position();
        return place.x - place.y;
    });
    for (AnimatedButton* button : buttons) button->PrepareAppearAnim();
    const std::vector<Handle<AnimatedButton>> prepared(buttons.begin(), buttons.end());
    co_yield FiberHelper::Wait(delay, skipOnTap ? FiberHelper::WaitFlag::StopOnMouseDown : FiberHelper::WaitFlag::None);
    for (float start = 0.1f; const auto& button : prepared) {
        if (button) button->PlayAppearAnim(start);  // a list may have destroyed its buttons meanwhile
        start += 0.05f;
    }
    if (curve) co_yield Move(outOfView, orgLocalPos, curve->In, curve->InScale);
}

// A view that is closed while it still comes in turns back where it is.
Routine ViewAnimatorSlideIn::AnimateOut() {
    if (curve) co_yield Move(AnimatingTransform().LocalPosition(), GetDestination(), curve->Out, curve->OutScale);
}

Routine ViewAnimatorToggleVisibility::AnimateIn() {
    Owner().SetActive(true);
    co_return;
}
Routine ViewAnimatorToggleVisibility::AnimateOut() {
    Owner().SetActive(false);
    co_return;
}

// ---- Layers

void ViewLayerSlideInAnimation::Describe(Description<ViewLayerSlideInAnimation>& type) {
    type.Extends<UIViewLayerAnimation>()
        .Field("curveIn", &ViewLayerSlideInAnimation::curveIn)
        .Field("curveOut", &ViewLayerSlideInAnimation::curveOut)
        .Field("mode", &ViewLayerSlideInAnimation::mode)
        .Field("orgLocalPos", &ViewLayerSlideInAnimation::orgLocalPos);
}
Routine ViewLayerSlideInAnimation::AnimateIn(Handle<UIView> view) {
    const vec3 outOfView = AwayFrom(mode, vec2(1000));
    view->Owner().SetLocalPosition(outOfView);
    co_yield FiberAnimation::MoveLocalTransform(&view->Owner(), outOfView, orgLocalPos, curveIn, 0);
}
Routine ViewLayerSlideInAnimation::AnimateOut(Handle<UIView> view) {
    co_yield FiberAnimation::MoveLocalTransform(&view->Owner(), orgLocalPos, AwayFrom(mode, vec2(1000)), curveOut, 0);
}

Routine ViewLayerScaleAnimation::AnimateIn(Handle<UIView> view) {
    co_yield FiberAnimation::ScaleTransform(&view->Owner(), {1.1f, 1.1f, 0.987f}, vec3(1), Curve::EaseInOut(0, 0, 1, 1),
                                            0.1f);
}
Routine ViewLayerScaleAnimation::AnimateOut(Handle<UIView> view) {
    co_yield FiberAnimation::ScaleTransform(&view->Owner(), vec3(1), {0.9f, 0.9f, 0.987f}, Curve::EaseInOut(0, 0, 1, 1),
                                            0.1f);
}

// ---- Widgets

Routine UIFiberAnimations::FadeAlpha(Handle<UIWidget> widget, float from, float to, float duration, Curve curve) {
    return FiberAnimation::Animate(duration, std::move(curve),
                                   [=](float t) { widget->SetAlpha(from + (to - from) * std::clamp(t, 0.0f, 1.0f)); });
}
Routine UIFiberAnimations::AnimateColor(Handle<UIWidget> widget, Color from, Color to, float duration, Curve curve) {
    return FiberAnimation::Animate(duration, std::move(curve), [=](float t) { widget->SetColor(Lerp(from, to, t)); });
}
