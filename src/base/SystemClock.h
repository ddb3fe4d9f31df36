// The computer's clock. Tests can't wait for the next day: they let it come.
#pragma once

#include <chrono>

namespace SystemClock {

std::chrono::system_clock::time_point Now();
void LetPass(std::chrono::seconds time);  // for the whole program
void Reset();                             // back to the computer's

}  // namespace SystemClock
