// The track of a season with a hundred stages: what its opening costs, and whether its frames stay short while somebody
// flicks through it.
#include "../FrameTimes.h"
#include "engine/app/Script.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/samples/Showroom.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr int stages = 100;

// Coins for nothing, and a chest for who has the pass.
void WriteSeason(const std::filesystem::path& file) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream out(file);
    out << R"([{"id": "long-1", "type": "season-pass", "metaVersion": 7, "meta": {"seasonId": "long", "rewards": [)";
    for (int i = 0; i < stages; ++i)
        out << (i ? "," : "")
            << fmt::format(
                   R"({{"stage": {}, "points": {}, "stageBadge": {}, "freeReward": [{{"itemId": "Coin", "amount": {}}}],
                "premiumReward": [{{"itemId": "Coin", "amount": 5}}, {{"itemId": "BoosterShield", "amount": 1}}]}})",
                   i + 1, i * 10, i % 4, i + 2);
    out << "]}}]";
}

void Play(Application& application, const std::string& commands) {
    const auto file = application.DataFolder() / "script";
    std::ofstream(file) << commands;
    Script(file).Run(application);
}

void FlickThroughTrack(benchmark::State& state) {
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("season-bench-{}", getpid());
    WriteSeason(folder / "Resources/Gallery/SeasonPass.json");
    for ([[maybe_unused]] auto _ : state) {
        Application application({.title = "season",
                                 .width = 540,
                                 .height = 960,
                                 .isHeadless = true,
                                 .paintsEachFrame = true,
                                 .dataFolder = folder});
        RegisterGameTypes();
        Resources::SetFolders({folder / "Resources", "assets/Resources", "build/baked/Resources"});
        VantrelPlayerPrefs::DeleteAll();
        Showroom showroom(application);
        showroom.Show("Gallery/SeasonPass");
        Resources::LoadTemplate("SeasonPass/SeasonPassMapButton");  // the map would load it, and its pictures
        Play(application, "seconds 1");
        FrameTimes opening, flicking;
        opening.Follow(application);
        Play(application, "tap SeasonPassGallery/MainView\nseconds 2");
        opening.Report(state);
        state.counters["opening"] = state.counters["worst"];
        flicking.Follow(application);
        for (int i = 0; i < 12; ++i) {  // to the end, and back
            const int side = i < 6 ? 280 : -280;
            Play(application, fmt::format("press {} -150\nframes 1\nmove {} -150\nframes 1\nmove 0 -150\nframes 1\n"
                                          "move {} -150\nframes 1\nrelease\nframes 40",
                                          side, side * 2 / 3, -side));
        }
        flicking.Report(state);
    }
    Resources::SetFolders({});
    std::filesystem::remove_all(folder);
}
BENCHMARK(FlickThroughTrack)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
