#pragma once

#include <optional>
#include <span>

#include "levelplay/screen/LevelComponent.h"
#include "ui/UIElement.h"

// Keeps what happens on screen: when a shot lands, or a group pops, higher than the screen shows, the board comes down
// for as long as that takes.
class BoardCamera : public LevelComponent {
public:
    static void Describe(Description<BoardCamera>& type);

    bool IsAnimating() const { return !focusFiber.IsTerminated() || !moveBackFiber.IsTerminated(); }

    Handle<SceneObject> panningRoot;
    Handle<UIElement> boardBounds;
    Handle<SceneObject> boosterBarPivot;  // may be missing; it rests at 0

protected:
    void LevelBegins() override;
    void LevelEnds() override { hitsApplied.End(); }

private:
    struct ClusterTile {
        Tile tile;
        float time;
    };
    Routine MoveBoosterBar(bool isAway);
    Routine MoveToShot(Tile tile);
    Routine MoveToCluster(std::vector<ClusterTile> cluster);
    Routine MoveBack();
    Routine Pan(vec3 target, float maximumDuration);
    // The place that the board must have so that this tile can be seen. Nothing when it can be seen already.
    std::optional<vec3> FocusPosition(Tile tile) const;

    Fiber &focusFiber = AddFiber(), &moveBackFiber = AddFiber();
    Subscription hitsApplied;
    bool didCameraMoveLastTurn = false;
};
