#pragma once

#include <optional>
#include <span>

#include "levelplay/board/TurnLogic.h"
#include "runtime/Fiber.h"
#include "ui/UIElement.h"

// Keeps what happens on screen: when a shot lands, or a group pops, higher than the screen shows, the board comes down
// for as long as that takes.
class BoardCamera : public Component {
public:
    static void Describe(Description<BoardCamera>& type);

    void Initialize(TurnLogic& turn);
    void Destroy();
    bool IsAnimating() const { return !focusFiber.IsTerminated() || !moveBackFiber.IsTerminated(); }

    Handle<SceneObject> panningRoot;
    Handle<UIElement> boardBounds;

protected:
    void Update() override;

private:
    struct ClusterTile {
        Tile tile;
        float time;
    };
    Routine MoveToShot(Tile tile);
    Routine MoveToCluster(std::vector<ClusterTile> cluster);
    Routine MoveBack();
    Routine Pan(vec3 target, float maximumDuration);
    // Where the board has to be for a row to be seen; nothing when it is.
    std::optional<vec3> FocusPosition(Tile tile) const;

    TurnLogic* turn = nullptr;
    Fiber focusFiber{*this}, moveBackFiber{*this};
    Subscription shotFired, hitsApplied, resolveCompleted;
    bool didCameraMoveLastTurn = false;
};
