// A level of the real game, from the splash to the end of the last move: what its frames cost the main thread in
// milliseconds, and what the whole program holds in memory then. Filling pixels isn't counted, since that is done by
// the graphics card, or by the driver's own threads.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>

#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/assets/ProjectFolders.h"
#include "engine/assets/Resources.h"
#include "engine/input/Input.h"
#include "game/GameTypes.h"
#include "game/boot/Boot.h"
#include "game/flows/PlayLevelsFlow.h"
#include "levelplay/screen/GameView.h"
#include "runtime/Random.h"

namespace {

class LevelBoot final : public Boot {
public:
    LevelBoot(Application& application, int level) : Boot(application), level(level) {}

protected:
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        return std::make_shared<PlayLevelsFlow>(GetMainLevelServices(), level);
    }

private:
    int level;
};

double Milliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

double Megabytes() {
    std::ifstream statistics("/proc/self/statm");
    double size = 0, resident = 0;
    statistics >> size >> resident;
    return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

// A shot every second, each in another direction.
void Play(int frame) {
    constexpr int interval = 60;
    const float across = 0.15f + 0.7f * static_cast<float>(frame / interval * 7 % 10) / 9;
    Input::MovePointer(vec2(Screen::Width(), Screen::Height()) * vec2(across, 0.6f));
    if (frame % interval == 0) Input::Press(0);
    if (frame % interval == 10) Input::Release(0);
}

// Of the first level that is seen.
bool HasEnded(Application& application, std::shared_ptr<LevelSession>& session) {
    if (const auto* view = application.GetScene().FindFirst<GameView>(); view && !session)
        session = view->SharedSession();
    return session && (session->SessionState() == LevelSessionState::Completed ||
                       session->SessionState() == LevelSessionState::Failed);
}

void Level(benchmark::State& state) {
    RegisterGameTypes();
    Resources::SetFolders(FindAssetFolders());
    GlobalRandom::Seed(1);
    const auto data = std::filesystem::temp_directory_path() / fmt::format("level-bench-{}", getpid());
    std::vector<double> frames;
    for (auto _ : state) {
        Application application({.title = "bench", .isHeadless = true, .dataFolder = data});
        const auto boot = std::make_shared<LevelBoot>(application, static_cast<int>(state.range(0)));
        boot->Start();
        std::shared_ptr<LevelSession> session;
        constexpr int opening = 180, longest = 60 * 180;  // frames
        for (int frame = 0; !HasEnded(application, session); ++frame) {
            if (frame == longest || boot->HasFailed()) return state.SkipWithError("the level doesn't end");
            if (frame >= opening) Play(frame);
            const double start = Milliseconds();
            application.Frame();
            if (frame >= opening) frames.push_back(Milliseconds() - start);
        }
        state.counters["MB"] = Megabytes();
    }
    std::filesystem::remove_all(data);
    std::ranges::sort(frames);
    state.counters["frames"] = static_cast<double>(frames.size());
    state.counters["median"] = frames[frames.size() / 2];
    state.counters["99%"] = frames[frames.size() * 99 / 100];
    state.counters["worst"] = frames.back();
}

}  // namespace

BENCHMARK(Level)->Arg(7)->Iterations(1)->Unit(benchmark::kMillisecond);
