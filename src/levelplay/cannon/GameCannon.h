#pragma once

#include <deque>
#include <functional>
#include <vector>

#include "base/Event.h"
#include "levelplay/board/GameBoard.h"
#include "levelplay/board/TurnLogic.h"
#include "ui/NestedEnabler.h"
#include "ui/UIElement.h"

// Turns the player's finger on the aiming area into rays over the board, and tells what the player does with them:
// aims, shoots, swaps the balls. What follows from that is the session's affair.
class GameCannon : public Component {
public:
    // One ray, with its way over the board.
    struct AimInfo {
        void Calculate(vec2 muzzle, vec2 target, GameBoard& board);
        bool IsValidForShot() const { return direction.y >= 0.2f; }  // upwards, by about 11.5 degrees
        // Finds the point where the ball's way last rises through this height.
        bool TryFindIntersectionWithHorizontalLine(float height, vec2& point) const;

        float angle = 0;  // degrees beside the main ray, counter-clockwise
        vec2 origin{0}, direction{0};
        vec2 aimOriginInBoardSpace{0};
        std::vector<vec2> collisionPoints;
        Tile hitTile;
    };
    struct AimingState {
        std::vector<AimInfo> Aims{1};  // the main one first; it is always there
        AimInfo& Main() { return Aims.front(); }
        void Clear() { Aims.resize(1); }
        std::vector<AimRay> ValidAimRays() const;
    };
    enum class SuperAimModification : int { Blink = 0 };

    static void Describe(Description<GameCannon>& type);

    // `aimValidFunction` tells whether the current aim may be shot.
    void Initialize(GameBoard& board, std::function<bool(AimingState&)> aimValidFunction);

    Event<AimingState&> AimingStarted, AimingEnded, Shoot;
    Event<> Swapped;

    NestedEnabler InputEnabled;
    AimingState& CurrentAimingState() { return aimingState; }
    void CalculateAim(vec2 target);                            // a place in the world
    vec2 PlaceAt(float degrees, float distance = 1000) const;  // a place in this direction from the muzzle
    void AddAim(float degrees);
    void ClearAims() { aimingState.Clear(); }
    // Aims without a finger: for tutorials that show how.
    void StartAiming() { isAiming = true; }
    void EndAiming() { isAiming = false; }

    bool HasSuperAim = false;
    Event<> SuperAimActivated, SuperAimDeactivated;
    Event<SuperAimModification> SuperAimModified;
    void ActivateSuperAim();
    void DeactivateSuperAim();
    void ModifySuperAim(SuperAimModification modification) { SuperAimModified.Raise(modification); }

    Handle<SceneObject> muzzlePivot;  // where every ray begins
    Handle<UIElement> swapArea;

protected:
    void Update() override;

private:
    void OnPress(bool isDown);
    void OnPressCancelled() { isPressed = hasAimed = false; }
    void UpdateAim();
    void AimFromTouch(vec2 touch);
    bool IsInside(const UIElement* element, vec2 touch) const;

    AimingState aimingState;
    GameBoard* board = nullptr;
    std::function<bool(AimingState&)> aimValidFunction;
    std::deque<vec2> storedTouchPositions;
    bool isAiming = false, isPressed = false, isAimValid = false, isTouchInsideSwapArea = false;
    bool aimIsActive = false, aimWasActive = false, hasAimed = false;
};
