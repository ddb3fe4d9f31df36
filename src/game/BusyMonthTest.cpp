// The live events of a month: all at once, for a player who only wants to play; and each by itself, as it goes in the
// middle of whatever the player does.
#include "base/Lists.h"
#include "game/MonthTest.h"

namespace {

// Without those to which a button has led him. From another map he comes back anew.
int MostInARow(const std::vector<std::string>& windows) {
    int most = 0, count = 0;
    for (const std::string& window : windows) {
        if (window == "SeasonPassMainView" || window == "DailyQuestWelcomeView") continue;
        count = window == "DailyQuestSagaView" ? 0 : count + 1;
        most = std::max(most, count);
    }
    return most;
}

}  // namespace

// Before its news has its turn, while he looks at it, and when it has led him on.
TEST_F(GoingEvent, LeavesThePlayerOnHisMap) {
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    InviteToAll(game);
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
            if (isTakenBack)
                TakeBack(game);
            else
                EndElsewhere(game, ids);
            return Routine();
        };
        const auto news =
            Fiber::Run(game.Get<IMapPopupManager>()->Run(go, false, progression->GetFarthestUnlockedLevelIndex(), {}));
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
            if (isTakenBack)
                TakeBack(game);
            else
                EndElsewhere(game, ids);
            game.Frames(10);
            if (UIView* const top = UIViewManager::Instance().GetTopLayerView(); top && top == view) Press(top);
            const auto left = CloseAll(game);
            EXPECT_TRUE(isOnMap());
            const auto leadsOn = [](const std::string& name) {
                return name == "EventMapButtonsView" || name == "LevelStartView";
            };
            EXPECT_FALSE(presses == 0 && std::ranges::any_of(left, leadsOn)) << fmt::format("{}", fmt::join(left, " "));
            EXPECT_GE(game.Coins(), coins);
            EndElsewhere(game, ids);
        }
    }
    EXPECT_GE(seen.size(), 8) << "the events didn't come: " << fmt::format("{}", fmt::join(seen, ", "));
}

TEST_F(BusyMonth, ShowsOneWindowBeforeOneCanPlay) {
    auto game = Start<MapGame>("phone", "Ida Holm");
    InviteToAll(game);
    HearOfEvents(game);
    const auto progression = game.Get<IMainProgression>();
    std::set<std::string> seen;
    for (const auto& [level, visits] : {std::pair{5, 1}, {10, 2}, {40, 5}}) {
        progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(level - 2), 3, false);
        for (int visit = 0; visit < visits; ++visit) {
            Return(game);
            const auto windows = CloseAll(game);
            EXPECT_LE(MostInARow(windows), 1) << fmt::format("at level {}: {}", level, fmt::join(windows, ", "));
            seen.insert(windows.begin(), windows.end());
        }
    }
    EXPECT_GE(seen.size(), 5) << "the events didn't come: " << fmt::format("{}", fmt::join(seen, ", "));
}

// He only wins levels, and a week passes. Events begin all the same: each day one invites, and the others wait.
TEST_F(BusyMonth, LeavesTheMapToWhoPlays) {
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(58), 3, false);
    HearOfEvents(game);
    for (int day = 0; day < 7; ++day) {
        game.Get<IGameSessionManager>()->newSessionStarted.Raise();
        for (int visit = 0; visit < 6; ++visit) {
            if (game.Get<GateManager>()->PlayerOnGate()) game.Get<GateManager>()->UnlockGate();
            if (visit % 2 == 1)
                progression->SaveLevelAccomplishments(progression->GetFarthestUnlockedLevelProxy(), 9000);
            UIViewManager::Instance().onFadedToBlack.Raise();  // as at each level
            Return(game);
            const auto windows = CloseAll(game);
            EXPECT_LE(MostInARow(windows), 1) << fmt::format("day {}: {}", day, fmt::join(windows, ", "));
        }
        SystemClock::LetPass(std::chrono::hours(24));
    }
    SystemClock::LetPass(-std::chrono::hours(7 * 24));
    EXPECT_GE(game.Get<IFeatureManager>()->GetAllActivatedFeatures().size(), 8) << "the events didn't begin";
}

// From the first level on, with all that is new to him.
TEST_F(BusyMonth, TellsANewPlayerOneThingAtATime) {
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto progression = game.Get<IMainProgression>();
    HearOfEvents(game);
    for (int level = 1; level <= 25; ++level) {
        if (game.Get<GateManager>()->PlayerOnGate()) game.Get<GateManager>()->UnlockGate();
        progression->SaveLevelAccomplishments(progression->GetFarthestUnlockedLevelProxy(), 9000);
        UIViewManager::Instance().onFadedToBlack.Raise();  // as at each level
        Return(game);
        const auto windows = CloseAll(game);
        EXPECT_LE(MostInARow(windows), 1) << fmt::format("after level {}: {}", level, fmt::join(windows, ", "));
    }
}

// One level after the other. Where presents of a rush lie, one hard stretch ends and the next one begins.
TEST_F(BusyMonth, ShowsOneWindowAfterAVictory) {
    std::string month = *Files::Read(folder / "peer/features.json");
    const std::string end = "\"ToHumanNumber\": 27";
    month.replace(month.find(end), end.size(), "\"ToHumanNumber\": 28");
    month.insert(month.find('{'), R"({"id": "horns-2", "type": "hard-levels", "startsIn": -60, "endsIn": 86400,
        "metaVersion": 3, "meta": {"LevelDatabaseContext": "main", "ShowInfoViews": true,
        "LevelRange": {"FromHumanNumber": 29, "ToHumanNumber": 31}}},)");
    Files::Write(folder / "peer/features.json", month);
    auto game = Start<MapGame>("phone", "Ida Holm");
    HearOfEvents(game);
    const auto progression = game.Get<IMainProgression>();
    std::set<std::string> seen;
    for (int level = 19; level <= 31; ++level) {
        progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(level - 1), 2, false);
        Return(game);
        const auto windows = CloseAll(game);
        EXPECT_LE(MostInARow(windows), 1) << fmt::format("after level {}: {}", level, fmt::join(windows, ", "));
        seen.insert(windows.begin(), windows.end());
    }
    for (const char* present : {"LevelRushRewardView", "HardLevelsCompletedView", "HardLevelsStartedView"})
        EXPECT_TRUE(seen.contains(present)) << present << " isn't among " << fmt::format("{}", fmt::join(seen, ", "));
}

// He has won all levels, and there is news at each return. A new season, which comes after it, has its turn, too.
TEST_F(BusyMonth, LeavesRoomForWhatComesLast) {
    auto game = Start<MapGame>("phone", "Ida Holm");
    HearOfEvents(game);
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->MaxAvailableLevel(), 2, false);
    std::vector<std::string> seen;
    for (int visit = 0; visit < 7; ++visit) {
        Return(game);
        for (const std::string& window : CloseAll(game)) seen.push_back(window);
    }
    EXPECT_TRUE(Contains(seen, "SeasonPassIntroView")) << fmt::format("{}", fmt::join(seen, ", "));
}
