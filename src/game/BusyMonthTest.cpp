// All live events of a month at once, for a player who only wants to play.
#include <set>

#include "cloud/sync/CloudSynchronizable.h"
#include "engine/app/Time.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "map/hud/MainMapButtonsView.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

// The player was somewhere else, such as in a level that he hasn't won.
struct Away final : IFlow, IFullScreenOwner, std::enable_shared_from_this<Away> {
    explicit Away(std::shared_ptr<IFullScreenManager> screen) : screen(std::move(screen)) {}
    Routine Run() override {
        co_yield screen->Push(shared_from_this());
        co_yield screen->Pop();
    }
    void OnExit() override {}
    Routine ScreenAcquired() override { return {}; }
    void ScreenLost() override {}
    void ScreenReady() override {}
    std::shared_ptr<IFullScreenManager> screen;
};

struct BusyMonth : OnlineTest {
    BusyMonth() {
        std::filesystem::copy_file("tools/peer/month.json", folder / "peer/features.json");
        Time::SetScale(4);
    }
    ~BusyMonth() override { Time::SetScale(1); }

    static void Return(MapGame& game) {
        const auto flows = game.Get<IFlowStack>();
        const auto map = flows->Top();
        flows->Push(std::make_shared<Away>(game.Get<IFullScreenManager>()));
        EXPECT_TRUE(game.Await([&] { return flows->Top() == map; }));
    }
    // The windows that open by themselves, each closed by the back key, until he can play.
    static std::vector<std::string> CloseAll(MapGame& game) {
        std::vector<std::string> windows;
        const UIView* last = nullptr;
        for (int quiet = 0, step = 0; quiet < 6; ++step) {
            game.Frames(10);
            const UIViewManager& views = UIViewManager::Instance();
            const UIView* top = views.GetTopLayerView();
            const bool isMap = !top || dynamic_cast<const MainMapButtonsView*>(top);
            quiet = isMap && !UICamera::InputDisabled() ? quiet + 1 : 0;
            if (step > 300) {
                ADD_FAILURE() << "he can't play for " << fmt::format("{}", fmt::join(views.GetViewNameStack(), " "));
                break;
            }
            if (!isMap && top != last) windows.push_back(top->Owner().Name());
            if (!isMap && top == last && !views.AnyViewsAnimating()) game.Play("key back");
            last = isMap ? nullptr : top;
        }
        return windows;
    }
};

}  // namespace

TEST_F(BusyMonth, ShowsAtMostTwoWindowsBeforeOneCanPlay) {
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto features = game.Get<IFeatureManager>();
    const auto progression = game.Get<IMainProgression>();
    const auto isPlanned = [&](const auto& handler) { return !features->GetFeatures(*handler).empty(); };
    ASSERT_TRUE(game.Await([&] {
        game.Get<ICloudSynchronizableDataDistributor>()->Deliver();  // as the map does when it comes
        return std::ranges::any_of(features->GetAllFeatureHandlers(), isPlanned);
    }));
    game.Get<Tournament>()->Announce(0);  // that news leads to a map of its own

    std::set<std::string> seen;
    for (const auto& [level, visits] : {std::pair{5, 1}, {10, 2}, {40, 5}}) {
        progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(level - 2), 3, false);
        for (int visit = 0; visit < visits; ++visit) {
            Return(game);
            const auto windows = CloseAll(game);
            EXPECT_LE(windows.size(), 2) << fmt::format("at level {}: {}", level, fmt::join(windows, ", "));
            seen.insert(windows.begin(), windows.end());
        }
    }
    EXPECT_GE(seen.size(), 5) << "the events didn't come: " << fmt::format("{}", fmt::join(seen, ", "));
}
