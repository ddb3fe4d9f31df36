#pragma once

#include "engine/scene/Component.h"

// Stands beside a button that lies where fingers aim. The button gets only short taps: a touch that lasts or moves goes
// on to the cannon, and aims.
class TapOrAim final : public Component {
public:
    static void Describe(Description<TapOrAim>& type);

protected:
    void Update() override;
    void Disabled() override { isPressed = false; }

private:
    void OnPress(bool isDown);
    void OnDrag();
    void OnPressCancelled() { isPressed = false; }
    void Aim();

    bool isPressed = false;
    double since = 0;
};
