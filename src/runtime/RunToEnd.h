// For tests of routines that wait for nothing but themselves.
#pragma once

#include "runtime/Fiber.h"

inline void RunToEnd(Routine routine) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(std::move(routine));
    fiber.StepUntilTerminated();
}
