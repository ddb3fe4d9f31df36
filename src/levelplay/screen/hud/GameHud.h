#pragma once

#include "base/Curve.h"
#include "levelplay/screen/hud/StarMeter.h"
#include "ui/UILabel.h"

// What the player reads while playing: goals, points and stars. A cat counts when it has arrived at the counter.
class GameHud : public LevelComponent {
public:
    static void Describe(Description<GameHud>& type);

    Handle<UILabel> scoreLabel, goalLabel;
    Handle<StarMeter> m_StarMeter;
    Handle<UILabel> rowsLabel;  // of an endless level, where it takes the place of all goals
    Handle<SceneObject> goals, rows;
    Handle<SceneObject> pauseButton, savedKittenEffectTarget, kittenIconBouncePivot;
    Curve kittenIconBounceCurve;

protected:
    void LevelBegins() override;
    void Update() override;

private:
    void HandlePieceCleared(TWPiece& piece);
    void KittenArrived();
    void ShowScore();
    void ShowGoals(int collected);
    void ShowRows();

    int kittensOnTheirWay = 0;
    bool uiIsDirty = false;
    Fiber& bounceFiber = AddFiber();
};
