#pragma once

#include "engine/scene/Component.h"

// For a button that takes something from the player. It hears no tap until it has stood there for almost a second,
// since the finger may still tap on what stood there before, and for half a second after something has covered it. Lies
// on the button, or on the place of its instance.
class DeafAtFirst final : public Component {
public:
    static void Describe(Description<DeafAtFirst>& type);

protected:
    void Enabled() override;
    void Update() override;

private:
    void ViewGotFocus();
    void Hear(bool isHearing);

    float seconds = 0.9f;  // where the player's own tap leads to it, the time of a double click is enough
    float passed = 0;
};
