#pragma once

#include <chrono>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// Times named stretches of code, one within another, and tells the log. Only profiling builds do it: everywhere else
// the calls vanish.
class VantrelProfiler {
public:
#ifdef DABBLEROO_PROFILING
    static constexpr bool isEnabled = true;
#else
    static constexpr bool isEnabled = false;
#endif

    static void BeginSample(std::string_view name) {
        if constexpr (isEnabled) Instance().Begin(std::string(name));
    }
    static void EndSample() {
        if constexpr (isEnabled) Instance().End();
    }
    static void StoreSample(std::string_view name, double milliseconds) {
        if constexpr (isEnabled) Instance().Store(std::string(name), milliseconds);
    }
    static VantrelProfiler& Instance();

    void Begin(std::string name);
    void End();  // the one that began last
    void Store(std::string name, double milliseconds) {
        timings[std::move(name)] = milliseconds;
    }  // measured elsewhere
    void LogSampleStack() const;
    std::string ConstructProfileData() const;  // a line for each name; -1 while the sample is open

private:
    using Clock = std::chrono::steady_clock;
    struct Sample {
        std::string name;
        Clock::time_point start;
    };
    static long long MillisecondsSince(Clock::time_point start);

    std::vector<Sample> open;
    std::map<std::string, double> timings;
};
