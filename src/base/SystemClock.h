// The computer's clock. Tests can't wait for the next day: they let it come.
#pragma once

#include <chrono>

namespace SystemClock {

std::chrono::system_clock::time_point Now();
void LetPass(std::chrono::seconds time);  // for the whole program
// Seconds that have really passed, also in the computer's sleep, whatever becomes of its date.
std::chrono::seconds Passed();
void Set(std::chrono::seconds ahead);  // the date alone, as players do
void Reset();                          // back to the computer's

}  // namespace SystemClock
