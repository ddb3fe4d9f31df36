#include "base/SystemClock.h"

#include <atomic>
#include <ctime>

namespace {
std::atomic<std::chrono::seconds> passed{}, ahead{};
}

std::chrono::system_clock::time_point SystemClock::Now() {
    return std::chrono::system_clock::now() + passed.load() + ahead.load();
}

std::chrono::seconds SystemClock::Passed() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return std::chrono::seconds(time.tv_sec) + passed.load();
}

void SystemClock::LetPass(std::chrono::seconds time) { passed = passed.load() + time; }
void SystemClock::Set(std::chrono::seconds time) { ahead = time; }
void SystemClock::Reset() { passed = ahead = std::chrono::seconds(0); }
