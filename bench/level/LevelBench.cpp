// A level of the real game, from the splash to the end of the last move: one without a lesson, which waits for taps.
#include <filesystem>

#include "../FrameTimes.h"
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

// A shot every second, each in another direction.
void Play(int frame) {
    constexpr int interval = 60;
    const float across = 0.15f + 0.7f * static_cast<float>(frame / interval * 7 % 10) / 9;
    Input::MovePointer(vec2(Screen::Width(), Screen::Height()) * vec2(across, 0.6f));
    if (frame % interval == 0) Input::Press(0);
    if (frame % interval == 10) Input::Release(0);
}

// Says whether the first level that is seen has ended.
bool HasEnded(Application& application, std::shared_ptr<LevelSession>& session) {
    if (const auto* view = application.GetScene().FindFirst<GameView>(); view && !session)
        session = view->SharedSession();
    return session && session->SessionState() != LevelSessionState::Playing;
}

void Level(benchmark::State& state) {
    RegisterGameTypes();
    Resources::SetFolders(FindAssetFolders());
    GlobalRandom::Seed(1);
    const auto data = std::filesystem::temp_directory_path() / fmt::format("level-bench-{}", getpid());
    FrameTimes frames;
    for (auto _ : state) {
        Application application({.title = "bench", .isHeadless = true, .paintsEachFrame = true, .dataFolder = data});
        const auto boot = std::make_shared<LevelBoot>(application, static_cast<int>(state.range(0)));
        boot->Start();
        std::shared_ptr<LevelSession> session;
        constexpr int opening = 180, longest = 60 * 180;  // frames
        for (int frame = 0; !HasEnded(application, session); ++frame) {
            if (frame == longest || boot->HasFailed()) return state.SkipWithError("the level doesn't end");
            if (frame >= opening) Play(frame);
            if (frame == opening) frames.Follow(application);
            application.Frame();
        }
        state.counters["MB"] = Megabytes();
    }
    std::filesystem::remove_all(data);
    frames.Report(state);
}

}  // namespace

BENCHMARK(Level)->Arg(9)->Iterations(1)->Unit(benchmark::kMillisecond);
