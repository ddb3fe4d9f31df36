// What the frames of a part of the game cost the main thread in milliseconds, and what the whole program holds in
// memory then. Filling pixels isn't counted: that is done by the graphics card, or by the driver's own threads.
#pragma once

#include <benchmark/benchmark.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <vector>

#include "engine/app/Application.h"

inline double Megabytes() {
    std::ifstream statistics("/proc/self/statm");
    double size = 0, resident = 0;
    statistics >> size >> resident;
    return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

class FrameTimes {
public:
    // From now on.
    void Follow(Application& application) {
        done = application.frameDone.Subscribe([this](double milliseconds) { frames.push_back(milliseconds); });
    }
    void Report(benchmark::State& state) {
        std::ranges::sort(frames);
        state.counters["frames"] = static_cast<double>(frames.size());
        state.counters["median"] = frames[frames.size() / 2];
        state.counters["99%"] = frames[frames.size() * 99 / 100];
        state.counters["worst"] = frames.back();
    }

private:
    std::vector<double> frames;
    Subscription done;
};
