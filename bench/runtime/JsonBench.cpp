#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <rapidjson/document.h>

#include "runtime/JsonSerializer.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Level {
    int stars = 0, score = 0;
    std::string id;
    static void Describe(auto& type) { type.Json("s", &Level::stars).Json("sc", &Level::score).Json("id", &Level::id); }
};

struct Settings {
    std::vector<Level> levels;
    std::map<std::string, int> items;
    static void Describe(auto& type) { type.Json("levels", &Settings::levels).Json("items", &Settings::items); }
};

// About 100 KB, as the settings of somebody who has played for long.
Settings MakeSettings() {
    Settings settings;
    for (int i = 0; i < 2200; ++i) settings.levels.push_back({i % 4, i * 137, fmt::format("level-{}", i)});
    for (int i = 0; i < 300; ++i) settings.items[fmt::format("item {}", i)] = i;
    return settings;
}

const std::string text = JsonSerializer::Encode(MakeSettings());

void CountBytes(benchmark::State& state) {
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
}

void ReadJson(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Json::Parse(text));
    CountBytes(state);
}
BENCHMARK(ReadJson);

void ReadJsonIntoTheLibrarysOwnDocument(benchmark::State& state) {
    for (auto _ : state) {
        rapidjson::Document document;
        document.Parse<rapidjson::kParseIterativeFlag | rapidjson::kParseFullPrecisionFlag>(text.data(), text.size());
        benchmark::DoNotOptimize(document);
    }
    CountBytes(state);
}
BENCHMARK(ReadJsonIntoTheLibrarysOwnDocument);

void RoundTripOfSettings(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(JsonSerializer::Encode(*JsonSerializer::Decode<Settings>(text)));
    CountBytes(state);
}
BENCHMARK(RoundTripOfSettings);

void WriteSignedPreference(benchmark::State& state) {
    for (auto _ : state) VantrelPlayerPrefs::SetSignedString("name", "a short value");
}
BENCHMARK(WriteSignedPreference);

}  // namespace
