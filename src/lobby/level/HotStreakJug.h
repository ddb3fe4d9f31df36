#pragma once

#include "engine/scene/Component.h"

// Beside the puppet of a jug: fills it with the wins of the run, each time that it is shown.
class HotStreakJug final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void Enabled() override;
};
