// Plays the game as a person does: through its window, with taps.
#include <gtest/gtest.h>

#include <unistd.h>

#include <fstream>

#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "boot/RequestSwitch.h"
#include "engine/app/Application.h"
#include "engine/app/Script.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/boot/Boot.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/screen/LevelEndView.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseCollection.h"
#include "map/offers/OutOfMoves.h"
#include "runtime/Random.h"
#include "ui/UIViewManager.h"

namespace {

// A cat hangs on two red bubbles, in reach of a red ball that is shot straight up.
std::shared_ptr<LevelAsset> MakeLevel(int moves) {
    auto level = std::make_shared<LevelAsset>();
    level->rows.text = ". . . . . R R . . . . .\n . . . . b . . . . . .\n";
    level->moves = moves;
    level->starThresholds = {100, 500, 1000};
    level->spawnInfos.push_back({PieceId::FromString("NormalPiece:Red")});
    level->Loaded();
    return level;
}

struct PlayTest : testing::Test {
    PlayTest() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        GlobalRandom::Seed(1);
        const auto levels = std::make_shared<MainLevelDatabase>();
        for (const int moves : {3, 1}) levels->levelStubs.emplace_back(MakeLevel(moves));
        levels->Loaded();
        LevelDatabaseCollection::Instance().Add(levels);
        boot->Start();
    }
    ~PlayTest() override {
        Time::SetScale(1);
        std::filesystem::remove_all(folder);
    }
    // The pictures stay in build/test/pictures.
    void Play(const std::string& script) {
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "script") << script;
        EXPECT_TRUE(Script(folder / "script").Run(application));
    }
    template <class T>
    T* Find() const {
        return UIViewManager::Instance().FindView<T>();
    }

    std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("play-{}", ::getpid());
    Application application{{.title = "play", .width = 270, .height = 480, .isHeadless = true, .dataFolder = folder}};
    std::shared_ptr<Boot> boot = std::make_shared<Boot>(application);
};

}  // namespace

TEST_F(PlayTest, AWonLevelLeadsToTheNextAndALostOneBeginsAgain) {
    Play("frames 30");
    std::string told;
    const Subscription events =
        boot->GetBuildResults().Get<IGameEventManager>()->onGameEvent.Subscribe([&](const GameEvent& event) {
            if (event.type == GameEventType::LevelStarted) told += fmt::format("+{}", *event.context.As<int>());
            if (event.type == GameEventType::LevelEnded) told += fmt::format("-{}", *event.context.As<int>());
        });
    Play("frames 30\npress 0 100\nframes 14\nrelease\nframes 90");
    ASSERT_TRUE(Find<GameView>());
    EXPECT_TRUE(RequestSwitch::AreRequestsBlocked());
    const auto won = Find<GameView>();
    EXPECT_EQ(won->Session().GetGoalPiecesRemaining(), 0);
    EXPECT_EQ(won->Session().SessionState(), LevelSessionState::ReadyForAftermath);
    // What is left is paid out, the cat lands, and the result comes up by itself.
    Play("frames 330\nshot build/test/pictures/Won.png");
    ASSERT_TRUE(Find<LevelEndView>());
    const int points = won->Session().Points();
    EXPECT_EQ(points, 30 + 20 + 2 * 500);  // three bubbles, the cat that fell, two balls
    EXPECT_EQ(LevelDatabaseCollection::Instance().GetLevelDatabase("Main")->GetLevel(0).Points(), points);

    Play("tap 0 -142\nframes 120\npress 150 300\nframes 14\nrelease\nframes 200\nshot build/test/pictures/Lost.png");
    ASSERT_TRUE(Find<OutOfMovesView>());
    Play("tap GiveUp\nframes 60");
    ASSERT_TRUE(Find<LevelEndView>());
    EXPECT_EQ(Find<GameView>()->Session().SessionState(), LevelSessionState::Failed);
    Play("tap 0 -142\nframes 120");
    ASSERT_TRUE(Find<GameView>());
    EXPECT_FALSE(Find<LevelEndView>());
    EXPECT_EQ(Find<GameView>()->Session().BallQueue().BallsLeft(), 1);
    EXPECT_EQ(Find<GameView>()->Session().Level().Index(), 1);
    EXPECT_TRUE(told.ends_with("-0+1-1+1")) << told;
}

TEST_F(PlayTest, AWonLevelStaysWonWhoeverCutsItsCelebrationShort) {
    Play("frames 60\npress 0 100\nframes 14\nrelease\nframes 90");
    const auto session = Find<GameView>()->SharedSession();
    ASSERT_EQ(session->SessionState(), LevelSessionState::ReadyForAftermath);
    const auto result = ManagerRepository::Get<IMainProgression>()->GetLevelData(true, session->Level());
    result->Stars = 0;
    application.quitting.Raise();
    EXPECT_GE(result->Stars, 1);
    result->Stars = 0;
    UIViewManager::Instance().CloseAll();
    Play("frames 10");
    EXPECT_EQ(session->SessionState(), LevelSessionState::Completed);
    EXPECT_GE(result->Stars, 1);
    EXPECT_FALSE(boot->HasFailed());
}

TEST_F(PlayTest, FranticTappingChangesNoScore) {
    std::string taps = "frames 60\npress 0 100\nframes 14\nrelease\n";
    for (int i = 0; i < 50; ++i)
        taps += fmt::format("press {} {}\nframes {}\nrelease\nframes 1\n", i * 73 % 600 - 300, i * 131 % 800 - 400,
                            1 + i % 3);
    Play(taps + "frames 300");
    EXPECT_EQ(LevelDatabaseCollection::Instance().GetLevelDatabase("Main")->GetLevel(0).Points(), 1050);
    EXPECT_FALSE(boot->HasFailed());
}
