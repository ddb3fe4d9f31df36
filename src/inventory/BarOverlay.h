#pragma once

#include <functional>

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
    // Called as the overlay appears. From then on the bar swells as things land.
    void SwellWith(CoinsAnimator& animator, SceneObject& swellingBar);
    void ViewWillDisappear() override;
    // Does what a tap on the bar is for, if anything, with the sound of a button. A double click counts once: the bar
    // that opens a view may close it, too.
    void Click(const std::function<void()>& action);

    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);  // changes the bar's size

private:
    Handle<SceneObject> bar;
    Subscription landed;
    double lastClick = -1;
};
