#include "inventory/bars/Arc.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "runtime/FiberAnimation.h"

Routine FlyInArc(Handle<SceneObject> thing, vec3 from, vec3 to, Curve curve, float duration, int number,
                 float sizeAtStart) {
    const vec2 way(to - from);
    // The things fly to alternating sides, the first one towards the middle of the screen. Their ways bend by 12 to 24
    // percent of the distance.
    const float side = (number % 2 == 0) == (from.x * way.y > 0) ? 1.0f : -1.0f;
    const float bend = side * (0.12f + 0.04f * static_cast<float>(number * 7 % 4));
    const vec3 outwards(vec2(-way.y, way.x) * bend, 0);
    const float scale = thing->LocalScale().x;
    co_yield FiberAnimation::Animate(duration, std::move(curve), [=](float t) {
        if (!thing) return;  // the view that it was in has gone
        const float height = std::sin(std::clamp(t, 0.0f, 1.0f) * std::numbers::pi_v<float>);
        thing->SetPosition(from + (to - from) * t + outwards * height);
        thing->SetLocalAngle(-30 * side * (1 - t));
        thing->SetLocalScale(scale * (FiberAnimation::LerpNoClamp(sizeAtStart, 1.0f, t) + 0.25f * height));
    });
}
