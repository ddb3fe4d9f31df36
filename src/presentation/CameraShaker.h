#pragma once

#include "runtime/Routine.h"

// Shakes everything on the screen for a moment, in whole pixels, and puts it back where it was.
namespace CameraShaker {

// The shake wanes, or grows when it is reversed. Amounts of 5 to 10 and tremors of 15 to 30 are usual.
Routine ShakeDecreasing(float duration, float amount, float tremor, float phase = 0, bool reverse = false);

}  // namespace CameraShaker
