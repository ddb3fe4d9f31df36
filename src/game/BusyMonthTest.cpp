// The live events of a month: all at once, for a player who only wants to play; and each by itself, as it goes in the
// middle of whatever the player does.
#include <set>

#include "cloud/sync/CloudSynchronizable.h"
#include "engine/app/Time.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"
#include "liveops/features/manager/FeatureManager.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "map/EventMaps.h"
#include "map/MainMapFlow.h"
#include "map/hud/MainMapButtonsView.h"
#include "ui/UIButton.h"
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
            if (!isMap && top == last && !views.AnyViewsAnimating())
                game.Play(top->Owner().Name() == "PauseMenuView" ? "tap PauseMenuView/GoToMap" : "key back");
            last = isMap ? nullptr : top;
        }
        return windows;
    }
};

// One event at a time.
struct GoingEvent : BusyMonth {
    // Under names of their own: what has ended never comes again.
    std::vector<std::string> Plan(MapGame& game, const Json::List& events, const std::string& ending) const {
        std::vector<std::string> ids;
        Json::List planned;
        for (const Json& event : events) {
            ids.push_back(event["id"].ToText() + ending);
            planned.push_back(Json::Parse(event.ToText()));
            planned.back().Set("id", ids.back());
        }
        Files::Write(folder / "peer/features.json", Json(planned).ToText());
        const auto features = game.Get<IFeatureManager>();
        game.Run(features->WaitForFeatureListUpdate());
        features->UpdateFeatureLists({});
        game.Run(features->WaitForFeatureListUpdate());
        return ids;
    }
    // By the server: what runs is over.
    void TakeBack(MapGame& game) const {
        Files::Write(folder / "peer/features.json", "[]");
        auto& features = dynamic_cast<FeatureManager&>(*game.Get<IFeatureManager>());
        SynchronizationData nothing;
        for (const FeatureInstance& instance : features.GetAllActivatedFeaturesUnfiltered())
            nothing.reportedRunningFeatureInstances.push_back(instance->Id());
        features.OnReceiveFeaturesFromServer(nothing);
    }
    // On another device, as this one hears when it synchronizes.
    static void EndElsewhere(MapGame& game, const std::vector<std::string>& ids) {
        const auto settings = game.Get<IUserSettings>();
        auto& state = settings->GetSettings<FeatureManagerPersistableState>();
        state.DeactivatedFeatures.insert(state.DeactivatedFeatures.end(), ids.begin(), ids.end());
        for (auto& [type, data] : state.FeatureTypeDatas) data.ActivatedFeatureInstanceDatas.clear();
        settings->settingsSynced.Raise();
    }

    // The view that has come up over the map, once it can be used.
    static UIView* Opened(MapGame& game) {
        for (int quiet = 0, step = 0; quiet < 6 && step < 200; ++step) {
            game.Frames(10);
            UIView* const top = UIViewManager::Instance().GetTopLayerView();
            const bool canTap = !UICamera::InputDisabled() && !UIViewManager::Instance().AnyViewsAnimating();
            if (top && !dynamic_cast<MainMapButtonsView*>(top) && !top->IsClosing() && canTap) return top;
            quiet = canTap ? quiet + 1 : 0;
        }
        return nullptr;
    }
    // The largest button is what most players press.
    static void Press(const UIView* view) {
        const auto area = [](const UIButton* button) {
            const auto* box = button->Get<BoxCollider>();
            return box ? box->size.x * box->size.y : 0;
        };
        const auto buttons = view ? view->Owner().GetAllInTree<UIButton>() : std::vector<UIButton*>();
        if (!buttons.empty()) (*std::ranges::max_element(buttons, {}, area))->FireEvent();
    }
};

}  // namespace

// Before its news has its turn, while he looks at it, and when it has led him on.
TEST_F(GoingEvent, LeavesThePlayerOnHisMap) {
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto flows = game.Get<IFlowStack>();
    const auto progression = game.Get<IMainProgression>();
    game.Get<Tournament>()->Announce(0);
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(38), 3, false);
    for (int visit = 0; visit < 5; ++visit) {  // first what each player has of his own
        Return(game);
        CloseAll(game);
    }
    EndElsewhere(game, {});

    const Json month = Json::Parse(*Files::Read("tools/peer/month.json"));
    const Json::List& events = *month.AsList();
    const auto isOnMap = [&] { return std::dynamic_pointer_cast<MainMapFlow>(flows->Top()) != nullptr; };
    for (const bool isTakenBack : {true, false}) {
        const auto ids = Plan(game, events, isTakenBack ? "-a" : "-b");
        const auto go = [&] {
            isTakenBack ? TakeBack(game) : EndElsewhere(game, ids);
            return Routine();
        };
        const auto news = Fiber::Run(
            game.Get<IMapPopupManager>()->Run(go, false, progression->GetFarthestUnlockedLevelIndex(), {}));
        EXPECT_EQ(fmt::format("{}", fmt::join(CloseAll(game), " ")), "") << "they went before their turn";
        EXPECT_TRUE(news->IsTerminated());
        EndElsewhere(game, ids);
    }

    const std::set<std::string> withMaps{"endless-challenge", "treasure-hunt", "one-life-challenge"};
    std::set<std::string> seen;
    int number = 0;
    for (const Json& event : events) {
        const std::string type = event["type"].ToText();
        for (int presses = 0; presses < (withMaps.contains(type) ? 2 : 1); ++presses) {
            const bool isTakenBack = ++number % 2 == 0;
            if (type == "hard-levels" || type == "survey-normal") continue;  // these have no news for him now
            const auto ids = Plan(game, {event}, fmt::format("-{}", number));
            const int coins = game.Coins();
            UIView* view = nullptr;
            for (int visit = 0; visit < 3 && !view; ++visit) {
                Return(game);
                view = Opened(game);
            }
            std::string way = view ? view->Owner().Name() : "nothing";
            if (view) seen.insert(type);
            for (int i = 0; i < presses && view; ++i) {
                const auto map = std::dynamic_pointer_cast<EventMapFlow>(flows->Top());
                if (!map || !map->StartFlowForDot(map->GetFarthestUnlockedDotIndex())) Press(view);
                view = Opened(game);
                way += view ? " > " + view->Owner().Name() : "";
            }
            SCOPED_TRACE(fmt::format("{} {} at {}", type, isTakenBack ? "is taken back" : "ends elsewhere", way));
            isTakenBack ? TakeBack(game) : EndElsewhere(game, ids);
            game.Frames(10);
            if (UIView* const top = UIViewManager::Instance().GetTopLayerView(); top && top == view) Press(top);
            const auto left = CloseAll(game);
            EXPECT_TRUE(isOnMap());
            const auto leadsOn = [](const std::string& name) {
                return name == "EventMapButtonsView" || name == "LevelStartView";
            };
            EXPECT_FALSE(presses == 0 && std::ranges::any_of(left, leadsOn))
                << fmt::format("{}", fmt::join(left, " "));
            EXPECT_GE(game.Coins(), coins);
            EndElsewhere(game, ids);
        }
    }
    EXPECT_GE(seen.size(), 8) << "the events didn't come: " << fmt::format("{}", fmt::join(seen, ", "));
}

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
