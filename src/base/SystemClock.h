// The computer's clock. Tests can't wait for the next day: they let it come.
#pragma once

#include <chrono>

namespace SystemClock {

std::chrono::system_clock::time_point Now();
// Since the computer started, its sleep included, whatever becomes of its date.
std::chrono::seconds Passed();
void LetPass(std::chrono::seconds time);  // for the whole program
void Set(std::chrono::seconds ahead);     // the date alone, as players do
void Reset();                             // back to the computer's

}  // namespace SystemClock
