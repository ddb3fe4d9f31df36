// An evening with the whole game: the story, and twenty levels from the map. What the worst frame of each moment costs,
// how long the player waits for the title, and the memory after each level. Run it in the project's folder.
#include <GLES3/gl3.h>
#include <unistd.h>

#include <filesystem>
#include <map>

#include "../FrameTimes.h"
#include "base/Errors.h"
#include "engine/assets/ProjectFolders.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/TestBoots.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/screen/GameView.h"
#include "levels/IMainProgression.h"
#include "runtime/Random.h"
#include "ui/UIViewManager.h"

namespace {

constexpr int levels[] = {2, 4, 5, 6, 9, 12, 13, 15, 16, 18};  // those that teach nothing

// What the player does about views that the back key doesn't close.
constexpr std::pair<std::string_view, const char*> answers[] = {
    {"LevelResultView", "await Center/Next\nseconds 1\ntap Center/Next"},
    {"BoosterUnlockedView", "tap BoosterUnlockedView/Continue"},
    {"PiggyBankView", "tap PiggyBankView/Open"},  // it opens for free
    {"BonusDropInfoView", "tap BonusDropInfoView/Ready\nawait Great\nseconds 1\ntap Great"},
};

class Evening {
public:
    explicit Evening(const std::filesystem::path& data)
        : application({.title = "bench", .isHeadless = true, .paintsEachFrame = true, .dataFolder = data}),
          done(application.frameDone.Subscribe([this](double cost) { FrameDone(cost); })),
          boot(std::make_shared<Boot>(application)) {
        glEnable(GL_RASTERIZER_DISCARD);
        boot->Start();
    }

    void Play(const std::string& newMoment, const std::string& script) {
        moment = newMoment;
        if (PlayScript(application, script)) return;
        const UIView* top = UIViewManager::Instance().GetTopLayerView();
        Fail("the game doesn't go on with {}", top ? top->Type().name : "nothing");
    }
    // Through whatever lies over the map.
    void ComeToMap() {
        constexpr int longestPan = 8;  // between two windows
        for (int quiet = 0, seconds = 0; quiet < longestPan; ++seconds) {
            Play("victory and map", "seconds 1");
            const UIView* top = UIViewManager::Instance().GetTopLayerView();
            const std::string_view view = top ? top->Type().name : "nothing";
            quiet = view == "MainMapButtonsView" ? quiet + 1 : 0;
            if (quiet > 0 || seconds % 4 < 3) continue;
            if (seconds > 200) Fail("there is no way back to the map from {}", view);
            const auto* answer = std::ranges::find(answers, view, &std::pair<std::string_view, const char*>::first);
            Play("victory and map", answer == std::end(answers) ? "key back" : answer->second);
        }
    }
    // The player has won all levels before, and has five lives.
    void PlayLevel(int number) {
        const BuildResults& services = boot->GetBuildResults();
        services.Get<IInventoryManager>()->SetAmount(InventoryItem::Life, 5, "bench");
        services.Get<IMainProgression>()->Developer_CompleteLevels(number - 2, 1, true);
        ComeToMap();
        Play("before a level", "tap Deck/Play\nawait LevelStartView\nseconds 1");
        Play("into a level", "tap LevelStartDialog_instance/Play\nawait GameView\nseconds 5");
        Play("first shot", "play 1");
        Play("level", "play 8");
        auto* view = UIViewManager::Instance().FindView<GameView>();
        if (view && view->Session().SessionState() == LevelSessionState::Playing)
            view->Session().SetState(LevelSessionState::ReadyForAftermath);  // as if the last cat were free
        ComeToMap();
    }
    void Report(benchmark::State& state) const {
        for (const auto& [name, milliseconds] : worst) state.counters[name] = milliseconds;
        state.counters["seconds until the first tap"] = secondsToTitle;
    }

private:
    void FrameDone(double milliseconds) {
        worst[moment] = std::max(worst[moment], milliseconds);
        if (moment == "start") secondsToTitle += std::max(milliseconds / 1000, 1.0 / 60);
    }

    Application application;
    Subscription done;
    std::shared_ptr<Boot> boot;
    std::string moment = "start";
    std::map<std::string, double> worst;
    double secondsToTitle = 0;
};

void WholeEvening(benchmark::State& state) {
    RegisterGameTypes();
    Resources::SetFolders(FindAssetFolders());
    GlobalRandom::Seed(1);
    const auto data = std::filesystem::temp_directory_path() / fmt::format("evening-bench-{}", getpid());
    for (auto _ : state) {
        Evening evening(data);
        evening.Play("start", "await Play/Button");
        evening.Play("story", "seconds 1\ntap Play/Button\nawait Skip\nseconds 2\ntap Skip\nawait GameView\nplay");
        evening.ComeToMap();
        for (int played = 0; played < state.range(0); ++played) {
            evening.PlayLevel(levels[static_cast<std::size_t>(played) % std::size(levels)]);
            if (played % 5 == 4) state.counters[fmt::format("MB after {} levels", played + 1)] = Megabytes();
        }
        evening.Report(state);
    }
    std::filesystem::remove_all(data);
}

}  // namespace

BENCHMARK(WholeEvening)->ArgName("levels")->Arg(1)->Arg(20)->Iterations(1)->Unit(benchmark::kSecond);
