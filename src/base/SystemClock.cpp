#include "base/SystemClock.h"

#include <atomic>

namespace {
std::atomic<std::chrono::seconds> passed{};
}

std::chrono::system_clock::time_point SystemClock::Now() { return std::chrono::system_clock::now() + passed.load(); }

void SystemClock::LetPass(std::chrono::seconds time) { passed = passed.load() + time; }
void SystemClock::Reset() { passed = std::chrono::seconds(0); }
