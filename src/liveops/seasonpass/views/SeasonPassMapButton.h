#pragma once

#include "base/Curve.h"
#include "runtime/Routine.h"
#include "ui/UILabel.h"

// Beside the clock of the season's button: new points pop up next to it, and fly into it.
class SeasonPassMapButton final : public Component {
public:
    static void Describe(Description<SeasonPassMapButton>& type);
    static Routine AnimatePoints(Handle<SeasonPassMapButton> button, int points);

private:
    Handle<SceneObject> pointAnimationPivot, targetPosition;
    Handle<UILabel> pointsAmount;
    Curve animationCurve;
    float waitDuration = 0;
};
