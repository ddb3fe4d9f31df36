#pragma once

#include "base/Curve.h"
#include "base/Event.h"
#include "engine/scene/SceneObject.h"
#include "inventory/InventoryItem.h"
#include "runtime/Fiber.h"

// Lets coins, hearts and the like fly in an arc to a bar, or out of it. It shows, and changes no amount. One flight at
// a time: the next one takes its place, and the coins of the last one are gone.
class CoinsAnimator final : public Component {
public:
    static void Describe(Description<CoinsAnimator>& type);

    // The last coin leaves when half of the time has passed, and each flies for all of it. They look like `shownItem`,
    // or as their template does. `allLanded` is not called when the flight is cut, nor without a destination.
    void GiveCoins(vec3 from, int visibleCoins, float duration, InventoryItem shownItem = {}, Callback allLanded = {});
    void UseCoins(vec3 to, int visibleCoins, float duration);
    void Stop() { fiber.Terminate(); }
    bool IsAnimating() const { return !fiber.IsTerminated(); }
    Routine WaitForAnimationToComplete();

    Event<> coinLanded;  // each one that was given

    Handle<SceneObject> coinPrefab, destination;
    Curve giveCoinsCurve, useCoinsCurve;

protected:
    void Update() override { fiber.Step(); }
    void Disabled() override { Stop(); }

private:
    struct Flight {
        vec3 from, to;
        Curve curve;
        int coins;
        float duration;
        InventoryItem shownItem;
    };
    Routine FlyAll(Flight flight, Callback landed, Callback allLanded);
    Routine FlyOne(Flight flight, int index, Callback landed);

    Fiber fiber{*this};
};
