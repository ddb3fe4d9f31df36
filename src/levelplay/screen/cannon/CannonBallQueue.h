#pragma once

#include <memory>
#include <string>

#include "base/Curve.h"
#include "levelplay/screen/cannon/CannonOperator.h"
#include "levelplay/session/AfterMath.h"
#include "levelplay/session/LevelSession.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// The picture of the ball queue: the ball in the cannon, the one or two that wait beside it, and how many are left.
// Balls fly from place to place; what plus, minus and death do to the queue flies in from the board.
class CannonBallQueue : public LevelComponent, public IBallQueueView {
public:
    // A place for one ball.
    struct Slot {
        static void Describe(Description<Slot>& type);
        void Clear();
        void SetActive(bool isActive) const;

        Handle<SceneObject> transform;
        float offsetZ = 0;
        Handle<SceneObject> ball;
        PieceId pieceId;
    };

    static void Describe(Description<CannonBallQueue>& type);

    void UpdateLabel() override;
    Routine HighlightBoxAnimation(bool good) override;
    vec3 QueueSlotPosition() const override { return queueSlot.transform->Position(); }
    int Layer() const override { return Owner().Layer(); }
    void HideAllBallsExceptMain();

    // Whether something is still flying from the board to the queue.
    bool IsAnimatingEffect() const { return effectsOnTheirWay > 0; }
    Event<> MinusPieceMoveFinished, DeathPieceMoveFinished;

    Slot mainSlot, queueSlot, secondQueueSlot, hiddenSlot, specialSlot;
    Handle<UILabel> movesLabel;
    Handle<CannonOperator> cannonOperator;
    Handle<SceneObject> rotatingPivot, idleRotationPivot, boxFrontBlinking, minusPieceTarget, deathPieceTarget;
    Curve rotationCurve, idleRotationCurve;
    Handle<UISprite> boxFrontSprite, inkCoverSprite;
    std::string defaultFrontSpriteName, tripleQueueBoxFrontSpriteName;

protected:
    void LevelBegins() override;
    void Update() override;

private:
    void OnPressed();
    void ListenToSession();
    void TellOfNewColour() const;
    SceneObject* CreateBall(const Slot& slot, const PieceId& id);
    void Fill(Slot& slot, const PieceId& id);
    void FillBallsPositions();
    void AnimateQueue();
    std::vector<Routine> MoveTripleQueue(const GameBallQueue& queue);
    Routine AnimateSlot(Slot* source, Slot* destination, PieceId id, float arcHeight = 0);
    Routine TurnPivot();
    void HandlePieceCleared(TWPiece& piece, const HitMark& hit);
    void EffectArrived(bool isMinus, bool isPlus, bool wasShielded);
    void ShowBoxBlink(bool isOn);

    Fiber& animateFiber = AddFiber();
    int effectsOnTheirWay = 0;
};
