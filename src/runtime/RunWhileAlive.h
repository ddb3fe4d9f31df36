#pragma once

#include <functional>

#include "engine/scene/SceneObject.h"

// Calls the action again and again, the first time at once, for as long as the object exists: for countdowns.
void RunWhileAlive(Handle<SceneObject> owner, float interval, std::function<void()> action);
