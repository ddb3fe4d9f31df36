#pragma once

#include <functional>
#include <vector>

#include "runtime/Fiber.h"

// Routines that compose others, and that wait. Nothing runs until they are yielded.
namespace FiberHelper {

enum class WaitFlag : int { None = 0, StopOnMouseDown = 1 };

// Runs the routines side by side, and ends one step after the last of them.
Routine RunParallel(std::vector<Routine> routines);
// Runs the routines one after another.
Routine RunSerial(std::vector<Routine> routines);
// Runs a routine as long as the condition holds, which is tested before each step.
Routine RunWhile(Routine routine, std::function<bool()> condition);
Routine RunDelayed(float delay, Callback action);

// Wait counts scaled seconds from the next frame on, WaitForRealtime real seconds, and WaitForFrames steps.
Routine Wait(float seconds, WaitFlag flags = WaitFlag::None);
Routine WaitForRealtime(float seconds, WaitFlag flags = WaitFlag::None);
Routine WaitForFrames(int frames, WaitFlag flags = WaitFlag::None);
Routine WaitUntil(std::function<bool()> condition);

}  // namespace FiberHelper
