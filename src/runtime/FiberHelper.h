#pragma once

#include <functional>
#include <vector>

#include "runtime/Fiber.h"

// Routines that compose others, and that wait. Nothing runs until they are yielded.
namespace FiberHelper {

enum class WaitFlag : int { None = 0, StopOnMouseDown = 1 };

// Side by side; ends one step after the last of them.
Routine RunParallel(std::vector<Routine> routines);
// One after another.
Routine RunSerial(std::vector<Routine> routines);
// As long as the condition holds, which is tested before each step.
Routine RunWhile(Routine routine, std::function<bool()> condition);
Routine RunDelayed(float delay, Callback action);

// Scaled seconds, from the next frame on; real seconds; steps.
Routine Wait(float seconds, WaitFlag flags = WaitFlag::None);
Routine WaitForRealtime(float seconds, WaitFlag flags = WaitFlag::None);
Routine WaitForFrames(int frames, WaitFlag flags = WaitFlag::None);
Routine WaitUntil(std::function<bool()> condition);

}  // namespace FiberHelper
