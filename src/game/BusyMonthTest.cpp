// The live events of a month: all at once, for a player who only wants to play; and each by itself, as it goes in the
// middle of whatever the player does.
#include "base/Lists.h"
#include "game/MonthTest.h"
#include "levelplay/flow/PretendPlayFlow.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/mapevents/LevelRush.h"
#include "platform/MapNews.h"

namespace {

// The longest row of windows that opened by themselves. Windows behind buttons don't count, and a visit to another map
// begins a new row.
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

// Events end at each of three moments: before their news is shown, while the player looks at it, and after it has led
// him to another screen.
TEST_F(GoingEvent, LeavesThePlayerOnHisMap) {
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    InviteToAll(game);
    const auto flows = game.Get<IFlowStack>();
    const auto progression = game.Get<IMainProgression>();
    game.Get<Tournament>()->Announce(0);
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(38), 3, false);
    for (int visit = 0; visit < 5; ++visit) {  // the news that doesn't belong to events comes first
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
            // These events have nothing to tell the player now.
            if (type == "hard-levels" || type == "survey-normal") continue;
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

// One of the news, and what has its turn after them.
TEST_F(BusyMonth, ShowsAtMostTwoWindowsBeforeOneCanPlay) {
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
            EXPECT_LE(MostInARow(windows), 2) << fmt::format("at level {}: {}", level, fmt::join(windows, ", "));
            seen.insert(windows.begin(), windows.end());
        }
    }
    EXPECT_GE(seen.size(), 5) << "the events didn't come: " << fmt::format("{}", fmt::join(seen, ", "));
}

// The piggy bank has news, too, but he looks for what he has just won.
TEST_F(GoingEvent, WhoHasFoundAllDifferencesIsGivenHisPrize) {
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(18), 3, false);
    Return(game);
    CloseAll(game);
    const auto puzzles = game.Get<IFeatureManager>()->GetFeatureHandler<FindTheDifferenceManager>();
    ASSERT_TRUE(puzzles->IsShown());
    puzzles->Complete(puzzles->RunningId());
    UIViewManager::Instance().onFadedToBlack.Raise();  // the bank begins
    Return(game);
    EXPECT_EQ(fmt::format("{}", fmt::join(CloseAll(game), " ")), "FindTheDifferenceRewardView");

    LetPass(4 * 86400);
    game.AskForEvents();
    Return(game);
    EXPECT_EQ(CloseAll(game).at(0), "ReengagementRewardsView") << "a welcome days after his return is none";
}

// A victory about which nothing more is known.
struct Victory final : PretendAttempt, ILevelSessionRunner, std::enable_shared_from_this<Victory> {
    explicit Victory(LevelProxy level) : PretendAttempt(std::move(level), LevelEndState::Completed) {}
    std::shared_ptr<ILevelSessionRunner> LevelSession() const override {
        return std::const_pointer_cast<Victory>(shared_from_this());
    }
    const LevelProxy& Level() const override { return level; }
    std::shared_ptr<IPlayLevel> GameImplementation() const override { return nullptr; }
    const std::string& SessionId() const override { return id; }
    LevelInformation GetLevelInformation() const override { return {}; }
    std::shared_ptr<LevelStartInfo> StartInfo() const override { return nullptr; }
    PostLevelPlayedAction EndAction() const override { return PostLevelPlayedAction::Exit; }
    std::shared_ptr<ICorePlayFlow> PlayFlow() const override { return nullptr; }
    std::string id;
};

// What opens by itself while he plays, and he closes it.
struct Evenings : BusyMonth {
    // Wins the next level as far as the map is concerned, without playing it.
    static void Win(MapGame& game) {
        const auto gates = game.Get<GateManager>();
        if (gates->PlayerOnGate()) gates->UnlockGate();
        const auto progression = game.Get<IMainProgression>();
        const LevelProxy level = progression->GetFarthestUnlockedLevelProxy();
        const auto flow = std::make_shared<PretendPlayFlow>(level);
        game.Get<IPlayFlowEvents>()->PlayFlowCreated.Raise(flow);
        flow->LevelWon.Raise(std::make_shared<Victory>(level));
        progression->SaveLevelAccomplishments(level, 9000);
        UIViewManager::Instance().onFadedToBlack.Raise();  // as after each level
    }
    void Visit(MapGame& game, const std::string& when, bool hasWon = true) {
        Return(game, [&] {
            if (hasWon) Win(game);
        });
        const auto windows = CloseAll(game);
        // The piggy bank with its offer, and what has its turn after the news.
        EXPECT_LE(MostInARow(windows), 3) << fmt::format("{}: {}", when, fmt::join(windows, ", "));
        for (const std::string& window : windows) ++seen[window];
        if (!windows.empty()) diary += fmt::format("  {}: {}\n", when, fmt::join(windows, " > "));
        SystemClock::LetPass(std::chrono::minutes(3));
    }
    int Count() const {
        int all = 0;
        for (const auto& [window, count] : seen) all += count;
        return all;
    }
    std::map<std::string, int> seen;
    std::string diary;
};

// Each day one event invites, and the others wait at their buttons. A season has its day, too, before an offer that he
// has closed comes again.
TEST_F(Evenings, AWeekLeavesTheMapToWhoPlays) {
    auto game = Start<MapGame>("phone", "Ida Holm");
    SystemClock::LetPass(std::chrono::hours(30));
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(58), 3, false);
    HearOfEvents(game);
    for (int session = 0; session < 14; ++session) {
        game.Get<IGameSessionManager>()->newSessionStarted.Raise();
        for (int visit = 0; visit < 6; ++visit) {
            Visit(game, fmt::format("session {} visit {}", session + 1, visit + 1), visit % 3 != 0);
        }
        SystemClock::LetPass(std::chrono::hours(12));
    }
    const int ads = seen["CrossPromotionInterstitialView"];
    EXPECT_LE(ads, 14) << "one each half an hour\n" << diary;
    EXPECT_LE(Count() - ads, 20) << diary;
    EXPECT_TRUE(seen.contains("SeasonPassIntroView")) << diary;
    EXPECT_GE(seen["SpecialOfferView_"], 2) << "it comes again after a pause\n" << diary;
    EXPECT_GE(game.Get<IFeatureManager>()->GetAllActivatedFeatures().size(), 8) << "the events didn't begin";
}

// A new player goes through the first 25 levels, with everything that opens on the way.
TEST_F(Evenings, TellANewPlayerOneThingAtATime) {
    auto game = Start<MapGame>("phone", "Ida Holm");
    HearOfEvents(game);
    for (int level = 1; level <= 25; ++level) {
        Visit(game, fmt::format("after level {}", level));
        if (level % 8 != 0) continue;
        SystemClock::LetPass(std::chrono::hours(24));
        game.Get<IGameSessionManager>()->newSessionStarted.Raise();
    }
    EXPECT_LE(Count(), 23) << diary;
}

// All events begin unseen, and the player never opens one.
TEST_F(GoingEvent, NobodyHearsOfTheEndOfWhatHeHasNotJoined) {
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(38), 3, false);
    game.Get<Tournament>()->Announce(0);
    const auto visit = [&] {
        std::string windows;
        for (int i = 0; i < 6; ++i) {
            game.Get<MapNews>()->Invites();
            Return(game);
            for (const std::string& window : CloseAll(game)) windows += window + " ";
        }
        return windows;
    };
    visit();  // what he has of his own
    game.Get<LevelRush>()->Activate(true);
    game.Get<LevelRush>()->NoteExplained();  // his first one would open its window
    EndElsewhere(game, {});
    const auto features = game.Get<IFeatureManager>();
    Json::List month = *Json::Parse(*Files::Read("tools/peer/month.json")).AsList();
    // A season begins with a present, and surveys ask only at the next session.
    std::erase_if(month, [](const Json& event) {
        return event["type"] == Json("season-pass") || event["type"] == Json("survey-normal");
    });
    Plan(game, month, "-a", 6000);
    EXPECT_EQ(visit(), "");
    EXPECT_GE(features->GetAllActivatedFeatures().size(), 8);
    LetPass(7000);
    features->UpdateFeatureLists({});
    game.Run(features->WaitForFeatureListUpdate());
    EXPECT_EQ(visit(), "");
    EXPECT_TRUE(features->GetAllActivatedFeatures().empty());
}

// A player comes once a month, and looks at little of what there is.
TEST_F(GoingEvent, HalfAYearOfThemLeavesNothingBehind) {
    Files::Write(folder / "peer/features.json", "[]");
    const Json::List month = *Json::Parse(*Files::Read("tools/peer/month.json")).AsList();
    std::map<std::string, std::size_t> sizes;
    for (int number = 1; number <= 6; ++number) {
        auto game = Start<MapGame>("phone", "Ida Holm");
        if (number == 1) {
            const auto progression = game.Get<IMainProgression>();
            progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(38), 3, false);
        }
        const std::string ending = fmt::format("-{}", number);
        Plan(game, month, ending, 20 * 86400);
        for (int visit = 0; visit < 4; ++visit) {
            Return(game);
            if (visit % 2 == 0) Press(Opened(game));  // prizes wait until they are taken
            CloseAll(game);
        }
        const auto& features = dynamic_cast<FeatureManager&>(*game.Get<IFeatureManager>());
        for (const FeatureInstance& instance : features.GetAllActivatedFeaturesUnfiltered())
            EXPECT_TRUE(instance->GetFeatureData().IsLocal() || instance->Id().ends_with(ending)) << instance->Id();
        const Json settings = game.Get<IUserSettings>()->GetPrivateSettings();
        for (const auto& [name, record] : *settings.AsTable()) {
            const std::size_t size = record.Write().size();
            if (number <= 3) sizes[name] = std::max(sizes[name], size);
            EXPECT_LE(size, sizes[name] + 500) << name << " in month " << number;
        }
        LetPass(30 * 86400);
    }
}

// News that arrives while the player is away from the map is shown when he stands there again, and not in the short
// moment in which one window leads to the next.
TEST_F(GoingEvent, NewsWaitForWhoLeavesTheMap) {
    struct News final : IMapPopup {
        std::string_view Name() const override { return "News"; }
        void TryShowPopup(int, MapPopupFlow& flow) override { flow.AddPopup(Tell(told)); }
        static Routine Tell(std::shared_ptr<int> told) {
            ++*told;
            co_yield NextFrame{};
        }
        std::shared_ptr<int> told = std::make_shared<int>(0);
    };
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(38), 3, false);
    Plan(game, {(*Json::Parse(*Files::Read("tools/peer/month.json")).AsList())[4]}, "-a");
    for (int visit = 0; visit < 5; ++visit) {
        Return(game);
        CloseAll(game);
    }
    std::string text = *Files::Read("assets/Resources/Configuration/configuration.json");
    const std::string list = "\"popupConfigDatas\": [";
    text.insert(text.find(list) + list.size(),
                R"({"popupClassName": "News", "enabled": true, "isUrgent": true, "location": 2, "type": 0},)");
    game.Get<IConfigurationUpdateController>()->UpdateRepository(Json::Parse(text));
    const auto news = std::make_shared<News>();
    game.Get<IMapPopupManager>()->RegisterPopupObject(news);

    const auto map = std::dynamic_pointer_cast<MainMapFlow>(game.Get<IFlowStack>()->Top());
    const auto hunt = game.Get<TreasureHuntManager>();
    ASSERT_TRUE(hunt->IsRunning());
    for (const bool isLevel : {true, false}) {
        for (const bool goes : {false, true}) {
            SCOPED_TRACE(fmt::format("{}, {}", isLevel ? "level" : "hunt", goes ? "goes" : "stays"));
            *news->told = 0;
            std::shared_ptr<Fiber> invitation;
            if (isLevel)
                map->StartFlowForDot(map->GetFarthestUnlockedDotIndex());
            else
                invitation = Fiber::Run(hunt->Invite(false));
            UIView* const view = Opened(game);
            ASSERT_TRUE(view);
            ActivityManager::Resume();
            game.Frames(10);
            EXPECT_EQ(*news->told, 0);
            goes ? Press(view) : LeaveView(game, *view);
            EXPECT_TRUE(
                game.Await([&] { return goes ? game.Get<IFullScreenManager>()->Top() != map : *news->told > 0; }));
            EXPECT_EQ(*news->told, goes ? 0 : 1);
            while (goes && game.Get<IFlowStack>()->Top() != map) CloseAll(game);
        }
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

// He goes from level to level, and never rests on the map.
TEST_F(GoingEvent, OpensTheFullMachineOnTheWayToTheNextLevel) {
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(11), 3, false);
    const auto popups = game.Get<IMapPopupManager>();
    for (int visit = 0; visit < 3; ++visit) {  // what else is urgent comes first
        const auto news = Fiber::Run(popups->Run({}, true, -1, {}));
        CloseAll(game);
    }
    game.Get<IInventoryManager>()->SetAmount(InventoryItem::BonusDrop, 10, {});
    const auto news = Fiber::Run(popups->Run({}, true, -1, {}));
    const UIView* const view = Opened(game);
    EXPECT_EQ(view ? view->Owner().Name() : "", "BonusDropInfoView");
}

// The first one comes with its window, and the next one holds him up no more.
TEST_F(GoingEvent, TellsOnceWhatALevelRushIsOnTheWayToTheNextLevel) {
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto progression = game.Get<IMainProgression>();
    const auto rush = game.Get<LevelRush>();
    const auto go = [&](int level) {
        const int dot = progression->GetDatabase()->NonGateIndexToDotIndex(level - 1);
        progression->Developer_CompleteLevels(dot - 1, 3, false);
        const auto news = Fiber::Run(game.Get<IMapPopupManager>()->Run({}, true, dot, {}));
        return CloseAll(game);
    };
    for (const int level : {22, 47}) {
        for (int visit = 0; visit < 3; ++visit) go(level - 1);  // what else is urgent comes first
        EXPECT_FALSE(rush->IsRunning());
        EXPECT_EQ(fmt::format("{}", fmt::join(go(level), " ")), level == 22 ? "LevelRushStartView" : "");
        EXPECT_TRUE(rush->IsRunning());
        rush->End();
    }
}

// It may be over before the next day brings another invitation.
TEST_F(GoingEvent, ThePlannedLevelRushThatIsHisFirstWaitsForNoInvitation) {
    Files::Write(folder / "peer/features.json", "[]");
    auto game = Start<MapGame>("phone", "Ida Holm");
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(13), 3, false);
    for (int visit = 0; visit < 3; ++visit) {  // what else is urgent comes first
        Return(game);
        CloseAll(game);
    }
    game.Get<MapNews>()->Invites();
    Plan(game, {Json::Parse(R"({"id": "rush", "type": "level-rush", "startsIn": -60, "endsIn": 3600})")}, "-a");
    Return(game);
    EXPECT_EQ(fmt::format("{}", fmt::join(CloseAll(game), " ")), "LevelRushStartView");
    EXPECT_TRUE(game.Get<LevelRush>()->IsRunning());
}

// The player has won all levels, and something has news at each return to the map. A new season, which is asked last,
// still has its turn.
TEST_F(BusyMonth, LeavesRoomForWhatComesLast) {
    auto game = Start<MapGame>("phone", "Ida Holm");
    HearOfEvents(game);
    const auto progression = game.Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->MaxAvailableLevel(), 2, false);
    std::vector<std::string> seen;
    for (int visit = 0; visit < 7; ++visit) {
        game.Get<MapNews>()->SetLastInvitation(0);  // a day ago
        Return(game);
        for (const std::string& window : CloseAll(game)) seen.push_back(window);
    }
    EXPECT_TRUE(Contains(seen, "SeasonPassIntroView")) << fmt::format("{}", fmt::join(seen, ", "));
}
