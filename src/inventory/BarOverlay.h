#pragma once

#include "base/Curve.h"
#include "runtime/Fiber.h"
#include "ui/UIView.h"

class CoinsAnimator;

// A bar that all screens share. It swells as each thing lands on it, and the next screen gets it as it was.
class BarOverlay : public UIView {
public:
    static void Describe(Description<BarOverlay>& type);

    void Wobble();

    Curve scaleCurve;

protected:
    // As the overlay appears: from now on the bar answers to what flies.
    void SwellWith(CoinsAnimator& animator, SceneObject& swellingBar);
    void ViewWillDisappear() override;
    void Destroyed() override { fiber->Forget(); }

    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();  // of the bar's size

private:
    Handle<SceneObject> bar;
    Subscription landed;
};
