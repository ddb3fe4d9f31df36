#pragma once

#include <functional>

#include "base/Curve.h"
#include "base/Vectors.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Routine.h"

// Tweens: each frame the time that has passed becomes a value of the curve. A duration of 0 is that of the curve, or
// 0.25 s without one. Values are not clamped, so a curve may overshoot.
namespace FiberAnimation {

Routine Animate(float duration, Curve curve, std::function<void(float)> lerp, bool shouldClampDeltaTime = false);
Routine Animate(float duration, std::function<void(float)> lerp);

// When the object is destroyed meanwhile, these run on without it.
Routine ScaleTransform(Handle<SceneObject> object, vec3 source, vec3 destination, Curve curve, float duration);
Routine MoveTransform(Handle<SceneObject> object, vec3 source, vec3 destination, Curve curve, float duration);
Routine MoveLocalTransform(Handle<SceneObject> object, vec3 source, vec3 destination, Curve curve, float duration);
Routine RotateTransform(Handle<SceneObject> object, vec3 sourceDegrees, vec3 destinationDegrees, Curve curve,
                        float duration);
Routine RotateTransform(Handle<SceneObject> object, quat source, quat destination, Curve curve, float duration);

// Shakes an object around its place of rest. However the routine ends, the object is back there.
Routine ShakeLocalPosition(Handle<SceneObject> object, vec3 rest, Curve curve, float duration, float amount,
                           float tremor, float phase);
Routine ShakeDecreasingLocalPosition(Handle<SceneObject> object, float duration, float amount, float tremor,
                                     float phase);

// Makes the next tween that starts run to its end at once.
void FastForwardNextAnimation();

template <class T>
T LerpNoClamp(T source, T destination, float t) {
    return source + (destination - source) * t;
}

}  // namespace FiberAnimation
