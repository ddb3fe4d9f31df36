#pragma once

#include "base/Curve.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Routine.h"

// Moves a thing in an arc, a little turned and larger on its way. Things with other numbers take other arcs, so that a
// swarm of them doesn't fly in one line. It comes from its size at the start to its own one.
Routine FlyInArc(Handle<SceneObject> thing, vec3 from, vec3 to, Curve curve, float duration, int number,
                 float sizeAtStart = 1);
