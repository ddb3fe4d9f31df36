// How views come and go. Animators are components of a view that move it or a part of it; layer animations are shared
// assets that a view names, or the project's settings for all.
#pragma once

#include <string>
#include <vector>

#include "base/Curve.h"
#include "ui/UIView.h"
#include "ui/UIWidget.h"
#include "ui/ViewStackAnimation.h"

// Named sets of curves for sliding views, in "UI/ViewAnimatorCurves".
class ViewAnimatorCurves final : public Asset {
public:
    struct CurveSet {
        static void Describe(Description<CurveSet>& type);
        std::string name;
        Curve In, Out;            // from out of sight (0) to its place (1), and away
        Curve InScale, OutScale;  // how much it is squashed meanwhile
    };
    static void Describe(auto& type) { type.template Extends<Asset>().Field("set", &ViewAnimatorCurves::curves); }
    static const CurveSet* GetCurve(const std::string& name);  // null when there is none

    std::vector<CurveSet> curves;
};

// Comes in from an edge of the screen, and its buttons pop up one after another.
class ViewAnimatorSlideIn final : public UIViewAnimator {
public:
    enum class Mode : int { Up = 0, Down = 1, Left = 2, Right = 3 };
    static void Describe(Description<ViewAnimatorSlideIn>& type);
    Routine AnimateIn() override;
    Routine AnimateOut() override;

    Mode mode = Mode::Up;
    float delay = 0;
    bool skipOnTap = false;  // a finger ends the delay
    std::string curveId = "default";
    bool animateParent = false;

private:
    void ViewWillAppear();
    void ViewDidDisappear() { AnimatingTransform().SetLocalPosition(orgLocalPos); }
    SceneObject& AnimatingTransform() const;
    vec3 GetDestination() const;
    Routine Move(vec3 from, vec3 to, Curve way, Curve squash);

    vec3 orgLocalPos{0};
    const ViewAnimatorCurves::CurveSet* curve = nullptr;
};

// Shows its object with the view, and hides it while the view is closed or covered.
class ViewAnimatorToggleVisibility final : public UIViewAnimator, public IViewAnimateAtStackChange {
public:
    static void Describe(auto& type) { type.template Extends<UIViewAnimator>(); }
    Routine AnimateIn() override;
    Routine AnimateOut() override;
    bool SupportsMultiplePerView() const override { return true; }
    bool PlaysWhileSwitchedOff() const override { return true; }
};

class ViewLayerSlideInAnimation final : public UIViewLayerAnimation {
public:
    using Mode = ViewAnimatorSlideIn::Mode;
    static void Describe(Description<ViewLayerSlideInAnimation>& type);
    Routine AnimateIn(Handle<UIView> view) override;
    Routine AnimateOut(Handle<UIView> view) override;

    Curve curveIn, curveOut;
    Mode mode = Mode::Up;
    vec3 orgLocalPos{0};
};

// A quick pop.
class ViewLayerScaleAnimation final : public UIViewLayerAnimation {
public:
    static void Describe(auto& type) { type.template Extends<UIViewLayerAnimation>(); }
    Routine AnimateIn(Handle<UIView> view) override;
    Routine AnimateOut(Handle<UIView> view) override;
};

namespace UIFiberAnimations {

Routine FadeAlpha(Handle<UIWidget> widget, float from, float to, float duration, Curve curve = {});
Routine AnimateColor(Handle<UIWidget> widget, Color from, Color to, float duration, Curve curve = {});

}  // namespace UIFiberAnimations
