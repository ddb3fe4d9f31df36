// Windows that come up by themselves, while the player opens a window, goes to a level, or plays one. He sees each of
// them, once, where he can answer it.
#include "ads/Placements.h"
#include "base/Lists.h"
#include "cloud/sync/UserSettingsProvider.h"
#include "cloud/sync/UserSynchronization.h"
#include "game/MonthTest.h"
#include "game/SeasonTest.h"
#include "levelplay/screen/GameView.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/seasonpass/SeasonPassProgression.h"
#include "lobby/AchievementsViews.h"
#include "lobby/LevelResultView.h"
#include "lobby/level/QXDLevelStartView.h"
#include "lobby/offers/OutOfMoves.h"
#include "map/gates/GateViews.h"
#include "platform/MapNews.h"
#include "platform/MapPopupManager.h"
#include "ui/Dialogs.h"

namespace {

struct UnaskedNews final : IMapPopup {
    std::string_view Name() const override { return "News"; }
    void TryShowPopup(int unlockedDot, MapPopupFlow& flow) override {
        unlocked.push_back(unlockedDot);
        if (isNew) flow.AddPopup(Tell(this));
    }
    static Routine Tell(UnaskedNews* news) {
        news->isNew = false;
        co_yield DialogViewProvider().ShowMessageBox("News", "", "OK", "").WaitForClose();
    }
    bool isNew = false;
    std::vector<int> unlocked;  // what the map has told, at each return to it
};

// What runs before the news without a window, such as points that fly.
struct UnaskedPause final : IPlacementRunnableNoBreak {
    std::string ID() const override { return "Pause"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator>) override {
        for (; frames > 0; --frames) co_yield NextFrame{};
    }
    int frames = 0;
};

// What follows the news, such as an advertisement.
struct UnaskedAd final : IPlacementRunnableNoBreak {
    std::string ID() const override { return "Ad"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator>) override {
        ++times;
        co_return;
    }
    int times = 0;
};

struct UnaskedWindows : GoingEvent {
    UnaskedWindows() {
        Files::Write(folder / "peer/features.json", "[]");
        game.emplace(folder / "phone", ConstantsOf("Ida Holm"), glm::ivec2{270, 480});
        const auto progression = game->Get<IMainProgression>();
        progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(43), 3, false);
        game->Get<Tournament>()->Announce(0);
        game->SignIn();
        ConfigureNews(false);
        game->Get<IMapPopupManager>()->RegisterPopupObject(news);
        game->Get<IPlacementRunnableRegistry>()->RegisterRunnable(pause, PlacementIdentifier::PreAnimateAvatar,
                                                                  PlacementBehavior::Unskippable);
        for (int visit = 0; visit < 3; ++visit) {  // what else is new comes first
            Return(*game);
            GoHome();
        }
    }

    void ConfigureNews(bool canWait) {
        std::string text = *Files::Read("assets/Resources/Configuration/configuration.json");
        const std::string list = "\"popupConfigDatas\": [";
        text.insert(
            text.find(list) + list.size(),
            fmt::format(
                R"({{"popupClassName": "News", "enabled": true, "isUrgent": true, "canWait": {}, "location": 2}},)",
                canWait));
        game->Get<IConfigurationUpdateController>()->UpdateRepository(Json::Parse(text));
    }
    void OpenLevel() {
        const auto map = std::dynamic_pointer_cast<MapFlow>(game->Get<IFlowStack>()->Top());
        map->StartFlowForDot(map->GetFarthestUnlockedDotIndex());
        ASSERT_TRUE(game->Await([] { return UIViewManager::Instance().FindView<QXDLevelStartView>(); }));
        game->Frames(30);
    }
    void Play(int frames) {
        OpenLevel();
        game->Play("tap LevelStartDialog_instance/Play");
        game->Frames(frames);
    }

    // Runs out of balls, and takes more.
    void PlayOn() {
        Play(300);
        game->Get<IInventoryManager>()->SetAmount(InventoryItem::BoosterExtraMoves, 1, {});
        const auto session = UIViewManager::Instance().FindView<GameView>()->SharedSession();
        session->BallQueue().SetBallsLeft(0);
        session->SetState(LevelSessionState::NoMoreMoves);
        const auto offer = [] { return UIViewManager::Instance().FindView<OutOfMovesView>(); };
        ASSERT_TRUE(game->Await(offer));
        offer()->BuyButtonClicked.Raise();
        ASSERT_TRUE(game->Await([&] { return session->SessionState() == LevelSessionState::Playing; }));
        game->Frames(60);
    }

    void Win() {
        Play(300);
        UIViewManager::Instance().FindView<GameView>()->Session().CheatComplete(true);
        ASSERT_TRUE(game->Await([] { return UIViewManager::Instance().FindView<LevelResultView>(); }));
        game->Frames(600);
    }

    // Back to the map, through all windows. Gives their names, and the titles of messages.
    std::vector<std::string> GoHome() {
        std::vector<std::string> windows;
        const UIView* last = nullptr;
        for (int quiet = 0, step = 0; quiet < 6; ++step) {
            game->Frames(10);
            const UIViewManager& views = UIViewManager::Instance();
            const UIView* const top = views.GetTopLayerView();
            if (step > 300) {
                ADD_FAILURE() << "he can't play for " << fmt::format("{}", fmt::join(views.GetViewNameStack(), " "));
                break;
            }
            const bool isMap = !top || dynamic_cast<const MainMapButtonsView*>(top),
                       canTap = !UICamera::InputDisabled();
            quiet = isMap && canTap ? quiet + 1 : 0;
            if (!isMap && canTap && top == last && !views.AnyViewsAnimating()) {
                const auto* message = dynamic_cast<const MessageBoxView*>(top);
                windows.push_back(message ? *message->Parameter<std::string>(0) : top->Owner().Name());
                EXPECT_FALSE(windows.back() == comparison && views.FindView<MessageBoxView>()) << "news came between";
                if (message || windows.back() == comparison)
                    Press(top);
                else
                    LeaveView(*game, *top);
            }
            last = isMap ? nullptr : top;
        }
        return windows;
    }

    static constexpr const char* comparison = "UserSettingsProviderSettingsDiffView";
    std::optional<MapGame> game;
    const std::shared_ptr<UnaskedNews> news = std::make_shared<UnaskedNews>();
    const std::shared_ptr<UnaskedPause> pause = std::make_shared<UnaskedPause>();
};

}  // namespace

TEST_F(UnaskedWindows, WaitForThePlayer) {
    const std::function<void()> expire = [&] {
        game->Get<IUserEvents>()->userExpired.Raise(game->Get<IAccount>()->GetCloudUser());
    };
    const std::function<void()> compare = [&] {
        Fiber::Run(game->Get<IUserSettingsProvider>()->ChooseUserSettingsForUserSwitch({}, {}, {}));
    };
    const struct {
        const char* name;
        std::function<void()> situation, arrival;
        std::vector<std::string> expected;  // in this order
    } cases[]{
        {"the player is quicker than the news",
         [&] {
             news->isNew = true;
             pause->frames = 60;
             Return(*game);
             game->Frames(10);
             OpenLevel();
         },
         [] {},
         {"LevelStartView", "News"}},
        {"the news comes during a question",
         [&] {
             news->isNew = true;
             pause->frames = 10;
             Return(*game);
         },
         compare,
         {"Two games", comparison, "News"}},
        {"at the tap on Play", [&] { Play(1); }, expire, {"PauseMenuView", "Login Has Expired"}},
        {"as the clouds close", [&] { Play(16); }, compare, {"PauseMenuView", "Two games", comparison}},
        {"behind the clouds", [&] { Play(30); }, compare, {"PauseMenuView", "Two games", comparison}},
        {"in the level", [&] { Play(300); }, expire, {"PauseMenuView", "Login Has Expired"}},
        {"in a level that goes on with more balls", [&] { PlayOn(); }, expire, {"PauseMenuView", "Login Has Expired"}},
        {"over the result of a level", [&] { Win(); }, expire, {"Login Has Expired", "LevelResultView"}},
    };
    for (const auto& [name, situation, arrival, expected] : cases) {
        SCOPED_TRACE(name);
        ASSERT_NO_FATAL_FAILURE(situation());
        arrival();
        auto windows = GoHome();
        std::erase_if(windows, [&](const std::string& window) { return !Contains(expected, window); });
        EXPECT_EQ(windows, expected);
        EXPECT_TRUE(game->Get<IAccount>()->IsUserLoggedIn());
    }
}

// The last balls fly, and the cats come down.
TEST_F(UnaskedWindows, WaitUntilAVictoryIsCelebrated) {
    PlayOn();
    const auto session = UIViewManager::Instance().FindView<GameView>()->SharedSession();
    session->CheatComplete(true);
    game->Get<IUserEvents>()->userExpired.Raise(game->Get<IAccount>()->GetCloudUser());
    ASSERT_TRUE(game->Await([] { return UIViewManager::Instance().FindView<MessageBoxView>(); }));
    EXPECT_EQ(session->SessionState(), LevelSessionState::Completed);
}

// A feat is announced just before them, on a board that nobody has to close.
TEST_F(UnaskedWindows, ComeBesideANotice) {
    ConfigureNews(true);
    news->isNew = true;
    pause->frames = 60;
    Return(*game);
    UIViewManager::Instance().ShowView<AchievementsNotificationView>();
    ASSERT_TRUE(news->isNew);
    game->Frames(120);
    EXPECT_FALSE(news->isNew);
}

// The game was left alone for hours while they were open, or the view before a level, which he closes.
TEST_F(UnaskedWindows, AreFollowedOnceByAnAd) {
    const auto ad = std::make_shared<UnaskedAd>();
    game->Get<IPlacementRunnableRegistry>()->RegisterRunnable(ad, PlacementIdentifier::PostAnimateAvatar,
                                                              PlacementBehavior::Unskippable);
    ConfigureNews(true);
    for (const bool isNews : {true, false}) {
        ad->times = 0;
        news->isNew = isNews;
        isNews ? Return(*game) : OpenLevel();
        ASSERT_TRUE(!isNews || game->Await([] { return UIViewManager::Instance().FindView<MessageBoxView>(); }));
        news->isNew = true;
        game->Get<IGameSessionManager>()->newSessionStarted.Raise();
        ActivityManager::Resume();
        GoHome();
        EXPECT_EQ(ad->times, 1) << (isNews ? "news" : "a level");
        EXPECT_EQ(news->isNew, isNews) << "only news that he has seen takes the place of other news";
    }
}

// He has come so far in the season that its pass is offered to him.
TEST_F(UnaskedWindows, AreNotFollowedByASale) {
    PlanSeason(*this, "spring-1");
    game->AskForEvents();
    const auto visit = [&] {
        game->Get<MapNews>()->SetLastInvitation(0);  // long ago
        Return(*game);
        return CloseAll(*game);
    };
    visit();
    game->Get<SeasonPassProgression>()->OnPointsAdded(230);
    EXPECT_TRUE(Contains(visit(), "SeasonPassMainView"));
    news->isNew = true;
    EXPECT_EQ(visit(), std::vector<std::string>{"MessageBoxView"});
    EXPECT_EQ(visit(), std::vector<std::string>{"SeasonPassReminderView"});
}

// The news belongs to the level that is open when he is back on the map.
TEST_F(UnaskedWindows, KnowOfAGateThatOpenedBeforeThem) {
    const auto progression = game->Get<IMainProgression>();
    int gate = progression->GetFarthestUnlockedLevelIndex();
    while (progression->GetDatabase()->GetGateIndex(gate) < 0) ++gate;
    progression->Developer_CompleteLevels(gate - 1, 3, true);
    GoHome();
    pause->frames = 10;
    Return(*game);
    UIViewManager::Instance().ShowView<SagaGateView>();
    game->Frames(60);
    news->unlocked.clear();
    for (const char* from : {"mia", "leo", "ben"}) game->Get<GateManager>()->AddKey(from);
    GoHome();
    ASSERT_FALSE(news->unlocked.empty());
    EXPECT_EQ(news->unlocked.front(), gate + 1) << fmt::format("{}", fmt::join(news->unlocked, " "));
}

// The network is found only after the player has come back to his map, where he stays.
TEST_F(UnaskedWindows, ComeAsSoonAsTheirEventIsHeardOf) {
    Files::Write(folder / "peer/features.json",
                 R"([{"id": "hunt", "type": "treasure-hunt", "startsIn": -60, "endsIn": 9000, "metaVersion": 2}])");
    peer->Provoke({.path = "/game/v1/features/get", .ending = Trouble::Ending::Cut});
    int runs = 0;
    const Subscription run = game->Get<ISynchronizationEvents>()->synchronizationCompleted.Subscribe([&] { ++runs; });
    const Log::Capture log;
    game->Get<IGameSessionManager>()->newSessionStarted.Raise();
    ActivityManager::Resume();
    ASSERT_TRUE(game->Await([&] { return runs == 1; }));
    game->Frames(60);
    LetPass(60);
    const auto features = game->Get<IFeatureManager>();
    EXPECT_TRUE(game->Await(
        [&] { return !features->GetFeatures(*features->GetFeatureHandler<TreasureHuntManager>()).empty(); }));
}

// The player has come further on another device, of which the game hears while they are open.
TEST_F(UnaskedWindows, AreFollowedByHisFace) {
    ConfigureNews(true);
    news->isNew = true;
    ActivityManager::Resume();
    const auto window = [] { return UIViewManager::Instance().FindView<MessageBoxView>(); };
    ASSERT_TRUE(game->Await(window));
    const auto progression = game->Get<IMainProgression>();
    progression->GetLevelData(true, progression->GetFarthestUnlockedLevelProxy())->Points = 100;
    progression->Save();
    bool isSynced = false;
    const Subscription synced = game->Get<IUserSettings>()->settingsSynced.Subscribe([&] { isSynced = true; });
    ASSERT_TRUE(game->Await([&] { return isSynced; }));
    game->Frames(60);
    news->isNew = true;
    window()->Close(0);
    game->Frames(300);
    EXPECT_TRUE(news->isNew) << "he has seen news at this visit";
    EXPECT_FALSE(game->Get<IFlowStack>()->Find<MainMapFlow>()->MapContent().Avatars().AnyAvatarsNeedMoving());
}
