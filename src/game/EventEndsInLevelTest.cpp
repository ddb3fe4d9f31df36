// An event is over while one of its levels is played. The level can be played to its end; then the player has what he
// has won, once, hears in one window that it is over, and is back on his map.
#include "engine/audio/AudioSource.h"
#include "game/MonthTest.h"
#include "levelplay/flow/PauseMenu.h"
#include "levelplay/screen/GameView.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/eventmaps/SlidesAndLadders.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/eventmaps/quest/DailyQuestSagaView.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/mapevents/difference/FindTheDifferenceGameView.h"
#include "liveops/seasonpass/SeasonPassProgression.h"
#include "map/EventEntrance.h"
#include "platform/GameSessions.h"
#include "platform/MapNews.h"
#include "runtime/FiberCtrl.h"

using namespace std::literals;

namespace {

enum class Ending { InTime, Withdrawn, Elsewhere, WhileClosed };
enum class Exit { Won, Lost, Left };

struct Case {
    const char* type;
    Ending ending;
    Exit exit;
    const char* news;           // what the player closes, besides the windows that each level has
    int coins = 0;              // that it brings
    bool hasWonBefore = false;  // all other levels of its map; one of the main map
};

struct EventEndsInLevel : GoingEvent {
    EventEndsInLevel() { Files::Write(folder / "peer/features.json", "[]"); }

    void Start() { game.emplace(folder / "phone", ConstantsOf("Ida Holm")); }
    template <class T>
    std::shared_ptr<T> Get() const {
        return game->Get<T>();
    }
    template <class T>
    static T* Find() {
        return UIViewManager::Instance().FindView<T>();
    }

    // As somebody for whom nothing else is new.
    void BeginAtLevel(int level) {
        Start();
        const auto progression = Get<IMainProgression>();
        Get<Tournament>()->Announce(0);
        progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(level - 2), 3, false);
        for (int visit = 0; visit < 3; ++visit) {
            Return(*game);
            CloseAll(*game);
        }
        EndElsewhere(*game, {});
    }

    std::vector<std::string> Begin(const Case& event, const std::string& ending) {
        Json::List planned;
        for (const Json& other : *Json::Parse(*Files::Read("tools/peer/month.json")).AsList())
            if (other["type"] == Json(event.type)) planned.push_back(other);
        const auto ids = Plan(*game, planned, ending, lengthOfEvents);
        Get<IGameSessionManager>()->newSessionStarted.Raise();
        if (!planned.empty()) {
            Get<MapNews>()->SetLastInvitation(0);  // it is the only one of its day
            Return(*game);
            CloseAll(*game);
        }
        EXPECT_EQ(Get<IFeatureManager>()->GetAllActivatedFeatures().size(), planned.size());
        if (const auto progression = Get<IMainProgression>(); event.hasWonBefore && event.type == "level-rush"sv)
            progression->Developer_CompleteLevels(progression->GetFarthestUnlockedLevelIndex(), 3, false);
        return ids;
    }

    void OpenRow(std::string_view row) {
        for (const auto& entrance : Get<EventEntrances>()->all)
            if (entrance->Row() == row) entrance->Open();
    }
    // Opens the view before a level of the event.
    void LeadTo(const Case& event) {
        const std::string_view type = event.type;
        const auto features = Get<IFeatureManager>();
        if (type == "endless-challenge") {
            FiberCtrl::Pool().Run(features->GetFeatureHandler<EndlessChallengeHandler>()->StartFlow());
            return;
        }
        if (type == "find-the-difference") {
            FiberCtrl::Pool().Run(features->GetFeatureHandler<FindTheDifferenceManager>()->Invite());
            return;
        }
        if (type == "daily-quest") {
            Get<DailyQuest>()->StartChallenge();
            OpenRow("DailyQuest");
            ASSERT_TRUE(game->Await([] { return Find<DailyQuestSagaView>() && !UICamera::InputDisabled(); }));
            game->Frames(60);
            Find<DailyQuestSagaView>()->PlayClicked.Raise();
            return;
        }
        if (type == "tournament") {
            const auto tournament = Get<Tournament>();
            Get<IInventoryManager>()->SetAmount(InventoryItem::TicketBronze, 1, {});
            game->Run(tournament->Cloud().UpdateStatus({}));
            game->Run(tournament->TryJoin(TournamentRank::Bronze, [] { return Routine(); }, {}));
            OpenRow("Tournament");
            game->Frames(100);
        }
        const auto flows = Get<IFlowStack>();
        for (const auto& handler : features->GetAllFeatureHandlers()) {
            const auto feature = std::dynamic_pointer_cast<MapFeature>(handler);
            if (!feature || handler->FeatureType() != type) continue;
            if (const auto slides = std::dynamic_pointer_cast<SlidesAndLaddersHandler>(feature)) {
                while (slides->CanSpinWheel()) slides->SpinWheel();
            }
            if (const auto hunt = std::dynamic_pointer_cast<TreasureHuntManager>(feature); hunt && event.hasWonBefore) {
                while (hunt->LevelsLeft() > 1) hunt->LevelCompleted(hunt->GetNextLevel());
            }
            FiberCtrl::Pool().Run(feature->OpenMap());
            ASSERT_TRUE(game->Await([&] { return std::dynamic_pointer_cast<EventMapFlow>(flows->Top()) != nullptr; }));
        }
        const auto map = std::dynamic_pointer_cast<MapFlow>(flows->Top());
        ASSERT_TRUE(game->Await([&] { return map->IsMapIdle() && !UICamera::InputDisabled(); }));
        game->Frames(30);
        if (flows->Top() == map) map->StartFlowForDot(map->GetFarthestUnlockedDotIndex());
    }
    void Enter(const Case& event) {
        LeadTo(event);
        UIView* const before = Opened(*game);
        ASSERT_TRUE(before);
        Press(before);
        for (int quiet = 0, step = 0; quiet < 3; ++step) {  // its goal is told first, and what it teaches
            ASSERT_LT(step, 200) << fmt::format("{}", fmt::join(UIViewManager::Instance().GetViewNameStack(), " "));
            game->Frames(10);
            auto* const level = Find<GameView>();
            if (level) level->Session().Tutorial().Destroy();
            const UIView* const top = UIViewManager::Instance().GetTopLayerView();
            const bool isReady = level ? top == level && level->cannon->InputEnabled
                                       : dynamic_cast<const FindTheDifferenceGameView*>(top) != nullptr;
            quiet = isReady ? quiet + 1 : 0;
        }
    }

    void Leave(Exit exit) {
        if (auto* const puzzle = Find<FindTheDifferenceGameView>()) {
            if (exit == Exit::Left) return void(game->Play("key back"));
            for (auto* item : puzzle->Owner().GetAllInTree<FindTheDifferenceItem>()) item->SetFound();
            return;
        }
        auto* const level = Find<GameView>();
        const auto session = level->SharedSession();
        level->cannon->CalculateAim({0, 300});
        level->cannon->Shoot.Raise(level->cannon->CurrentAimingState());
        game->Frames(10);
        for (int i = 0; i < 100 && session->IsTurnResolving; ++i) game->Frames(10);
        if (exit == Exit::Won) return session->CheatComplete(true);
        if (exit == Exit::Lost) return session->SetState(LevelSessionState::NoMoreMoves);
        level->OnPauseButtonClicked.Raise();
        ASSERT_TRUE(game->Await([] { return Find<PauseMenuView>(); }));
        game->Frames(20);
        Find<PauseMenuView>()->GoToMapButtonClicked.Raise();
        game->Frames(40);
        if (auto* const question = Find<QuitLevelView>()) question->ContinueButtonClicked.Raise();
    }

    void End(const Case& event, const std::vector<std::string>& ids) {
        if (event.ending == Ending::InTime) LetPass(lengthOfEvents + 1);
        if (event.ending == Ending::Withdrawn) TakeBack(*game);
        if (event.ending != Ending::Elsewhere) return;
        if (const auto quest = Get<DailyQuest>(); event.type == "daily-quest"sv) {
            quest->SubmitCurrentDailyQuestCompletion(quest->CurrentQuestIndex());
            quest->ConsumePendingReward();
        }
        EndElsewhere(*game, ids);
    }

    // The windows that were shown, without those of levels and maps.
    static std::string News(std::vector<std::string> windows) {
        static const std::set<std::string> usual{"GameView",
                                                 "QuitLevelView",
                                                 "OutOfMovesView",
                                                 "LevelResultView",
                                                 "LevelObjectiveView",
                                                 "LevelCompleteSlideInView",
                                                 "TutorialHintArrowView",
                                                 "AuthenticationInfoView",
                                                 "LoginView",
                                                 "PiggyBankTutorialView",
                                                 "ProgressView",
                                                 "AddToInventoryView",
                                                 "AchievementsNotificationView",
                                                 "AskForNotificationView",
                                                 "CrossPromotionInterstitialView",
                                                 "EventMapButtonsView",
                                                 "SlidesAndLaddersMapButtonView",
                                                 "DailyQuestSagaView",
                                                 "TournamentViewButtons",
                                                 "FindTheDifferenceGameView"};
        std::erase_if(windows, [](const std::string& window) { return usual.contains(window); });
        windows.erase(std::ranges::unique(windows).begin(), windows.end());
        return fmt::format("{}", fmt::join(windows, " "));
    }

    void Try(const std::vector<Case>& cases) {
        int number = 0;
        for (const Case& event : cases) {
            SCOPED_TRACE(fmt::format("{} {}", ++number, event.type));
            const auto ids = Begin(event, fmt::format("-{}", number));
            ASSERT_NO_FATAL_FAILURE(Enter(event));
            End(event, ids);
            const int coins = game->Coins();
            ASSERT_NO_FATAL_FAILURE(Leave(event.exit));
            if (event.ending == Ending::WhileClosed) {
                game->Kill();
                game.reset();
                LetPass(lengthOfEvents + 1);
                Start();
            }
            EXPECT_EQ(News(CloseAll(*game)), event.news);
            if (!std::dynamic_pointer_cast<MainMapFlow>(Get<IFlowStack>()->Top())) {  // on a map that stays
                game->Play("key back");
                CloseAll(*game);
            }
            EXPECT_TRUE(std::dynamic_pointer_cast<MainMapFlow>(Get<IFlowStack>()->Top()));
            EXPECT_EQ(Scene::Current().Find("[AudioManager]")->Need<AudioSource>().Clip(),
                      SoundDatabase::Instance().mapMusic.sound.Clip);
            Return(*game);
            EXPECT_EQ(News(CloseAll(*game)), "") << "it was told";
            EXPECT_EQ(game->Coins(), coins + event.coins);
            EXPECT_TRUE(Get<IFeatureManager>()->GetAllActivatedFeatures().empty());
            EndElsewhere(*game, ids);
        }
    }

    static constexpr int lengthOfEvents = 6000;
    std::optional<MapGame> game;
};

}  // namespace

TEST_F(EventEndsInLevel, OfAWayToAChest) {
    BeginAtLevel(32);
    Try({{"treasure-hunt", Ending::InTime, Exit::Lost, "TreasureHuntEndedView"},
         {"treasure-hunt", Ending::Withdrawn, Exit::Won, "EventRewardView", 200, true},
         {"one-life-challenge", Ending::InTime, Exit::Won, "OneLifeChallengeEndedView"},
         {"one-life-challenge", Ending::Elsewhere, Exit::Lost, ""},
         {"slides-and-ladders", Ending::Withdrawn, Exit::Left, "SlidesAndLaddersEndView"}});
}

TEST_F(EventEndsInLevel, OfAContest) {
    BeginAtLevel(32);
    Try({{"endless-challenge", Ending::Elsewhere, Exit::Left, "EndlessChallengeEndView"},
         {"daily-quest", Ending::Elsewhere, Exit::Won, ""},
         {"tournament", Ending::InTime, Exit::Lost,
          "TournamentEndedView TournamentLeaderboardView TournamentInfoView TournamentSelectView"}});
}

// Levels of other maps give points, too, so a season begins and goes on for who has won the main one.
TEST_F(EventEndsInLevel, ButNoSeasonWithTheLastLevelOfTheMainMap) {
    BeginAtLevel(32);
    const auto progression = Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->MaxAvailableLevel(), 3, false);
    ASSERT_TRUE(progression->AreAllWon());
    Begin({"season-pass", Ending::InTime, Exit::Won, ""}, "-all-won");
    ASSERT_NO_FATAL_FAILURE(Enter({"daily-quest", Ending::InTime, Exit::Won, ""}));
    Leave(Exit::Won);
    CloseAll(*game);
    EXPECT_EQ(Get<SeasonPassProgression>()->GetPoints(), 50);
}

// More levels may be opened while these run, and then it can be too late to begin.
TEST_F(EventEndsInLevel, AndBeginsAlsoForWhoHasWonEverything) {
    BeginAtLevel(32);
    const auto progression = Get<IMainProgression>();
    progression->Developer_CompleteLevels(progression->MaxAvailableLevel(), 3, false);
    ASSERT_EQ(progression->GetFarthestLevelWithoutAllStars(), -1);
    for (const char* const type : {"star-tournament", "hot-streak"})
        EndElsewhere(*game, Begin({type, Ending::InTime, Exit::Won, ""}, "-all-won"));
}

TEST_F(EventEndsInLevel, OfTheMainMap) {
    BeginAtLevel(26);
    Try({{"find-the-difference", Ending::InTime, Exit::Won, "FindTheDifferenceRewardView", 50},
         {"find-the-difference", Ending::Withdrawn, Exit::Left, ""},
         {"season-pass", Ending::Withdrawn, Exit::Left, "SeasonPassEndedView RewardView", 20},
         {"hard-levels", Ending::InTime, Exit::Left, "HardLevelsExpiredView"},
         {"level-dash", Ending::InTime, Exit::Left, "LevelDashLeaderboardView"},
         {"level-rush", Ending::InTime, Exit::Left, "LevelRushEndedView", 0, true},
         {"hot-streak", Ending::WhileClosed, Exit::Won, ""}});
}
