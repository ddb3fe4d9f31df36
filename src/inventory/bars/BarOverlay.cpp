#include "inventory/BarOverlay.h"

#include "engine/app/Time.h"
#include "inventory/CoinsAnimator.h"
#include "runtime/FiberAnimation.h"
#include "ui/UISetup.h"

void BarOverlay::Describe(Description<BarOverlay>& type) {
    type.Extends<UIView>().Field("scaleCurve", &BarOverlay::scaleCurve);
}

void BarOverlay::SwellWith(CoinsAnimator& animator, SceneObject& swellingBar) {
    bar = &swellingBar;
    landed = animator.coinLanded.Subscribe([this] { Wobble(); });
}

void BarOverlay::ViewWillDisappear() {
    fiber->Terminate();
    if (bar) bar->SetLocalScale(vec3(1));
}

void BarOverlay::Wobble() {
    UISetup::Get().itemPutIntoInventory.Play();
    fiber->Start(FiberAnimation::ScaleTransform(bar, vec3(1), vec3(1.4f, 1.4f, 1), scaleCurve, 0.4f));
}

void BarOverlay::Click(const std::function<void()>& action) {
    constexpr double secondsOfDoubleClick = 0.5;
    if (!action || Time::Now() - lastClick < secondsOfDoubleClick) return;
    lastClick = Time::Now();
    UISetup::Get().soundButtonNormal.Play();
    action();
}
