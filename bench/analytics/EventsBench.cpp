// What an event costs the frame in which it is logged: it is counted, and written to the disk.
#include <benchmark/benchmark.h>

#include "analytics/VantrelAnalytics.h"
#include "analytics/pipeline/CollectorLoadBalancer.h"
#include "engine/scene/Scene.h"
#include "runtime/Files.h"

namespace {

template <int kind>
struct Sample {
    std::string text = "a text of usual length";
    int number = kind;
    static void Describe(auto& type) {
        static const std::string name = "sample" + std::to_string(kind);
        type.With(AnalyticsEvent{name}).Parameter("Text", &Sample::text).Parameter("Number", &Sample::number);
    }
};

struct Crashes final : ICrashReporter {
    bool DidCrashInLastSession() const override { return false; }
};

template <int... kinds>
void LogEach(IAnalytics& analytics, std::integer_sequence<int, kinds...>) {
    (analytics.LogEvent(Sample<kinds>()), ...);
}

// As many kinds of events as an evening brings.
void LogEvents(benchmark::State& state) {
    const auto folder = std::filesystem::temp_directory_path() / "dabbleroo-events-bench";
    {
        Scene scene;
        VantrelAnalytics analytics(
            folder, std::make_shared<SystemInfo>(), std::make_shared<Crashes>(), std::make_shared<VantrelDateTime>(),
            ConfigGetter<VantrelAnalyticsConfiguration>(std::make_shared<ConfigurationRepository>()),
            std::make_shared<InstallId>(), AnalyticsAccess());
        using Kinds = std::make_integer_sequence<int, 50>;
        for (auto _ : state) {
            LogEach(analytics, Kinds());
            scene.Frame();
        }
        state.SetItemsProcessed(state.iterations() * 50);
    }
    Files::Delete(folder);
}
BENCHMARK(LogEvents)->Unit(benchmark::kMillisecond);

}  // namespace
