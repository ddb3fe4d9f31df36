#pragma once

#include <chrono>
#include <string>

#include "base/Log.h"

// Measures a stretch of code and tells the log.
class VantrelStopWatch {
public:
    static VantrelStopWatch StartNew(std::string_view name) {
        return VantrelStopWatch(fmt::format("StopWatch: {}", name));
    }
    void End() const {
        Log::Info("{} {}", name,
                  std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }

private:
    explicit VantrelStopWatch(std::string name) : name(std::move(name)) {}

    std::string name;
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
};
