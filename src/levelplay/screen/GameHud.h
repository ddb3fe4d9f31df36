#pragma once

#include "base/Curve.h"
#include "levelplay/screen/StarMeter.h"
#include "levelplay/session/LevelSession.h"
#include "ui/UILabel.h"

// What the player reads while playing: goals, points and stars. A cat counts when it has arrived at the counter.
class GameHud : public Component {
public:
    static void Describe(Description<GameHud>& type);
    void Initialize(LevelSession& session);

    Handle<UILabel> scoreLabel, goalLabel;
    Handle<StarMeter> m_StarMeter;
    Handle<SceneObject> pauseButton, savedKittenEffectTarget, kittenIconBouncePivot;
    Curve kittenIconBounceCurve;

protected:
    void Update() override;

private:
    void HandlePieceCleared(TWPiece& piece);
    void KittenArrived();
    void ShowScore();
    void ShowGoals(int collected);

    LevelSession* session = nullptr;
    int kittensOnTheirWay = 0;
    bool uiIsDirty = false;
    Fiber bounceFiber{*this};
    Subscription pieceCleared;
};
