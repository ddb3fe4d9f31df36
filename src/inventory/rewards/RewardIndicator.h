#pragma once

#include "base/Curve.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Fiber.h"

// A sign of a reward that tells what is in it: a tap opens a small window, the next press anywhere closes it. Features
// extend it, and fill the window when it is shown.
class RewardIndicatorBase : public Component {
public:
    static void Describe(Description<RewardIndicatorBase>& type);

protected:
    virtual void OnTooltipShown() {}
    void Update() override;
    void Disabled() override;

    Handle<SceneObject> tooltipPivot;
    Curve tooltipCurve;
    float tooltipTime = 0.18f;

private:
    void OnClicked();
    Routine ShowTooltip();
    Routine HideTooltip();

    bool isOpen = false;
    Fiber fiber{*this};
};
