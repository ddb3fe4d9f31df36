#include "boot/GameEventManager.h"
#include "game/OnlineTest.h"
#include "liveops/features/PuzzleGame.h"

using PuzzleGameTest = OnlineTest;

TEST_F(PuzzleGameTest, TellsLiveEventsHowTheGameStands) {
    {
        const QuietGame game = Start("phone");
        EXPECT_EQ(PuzzleGame::PlayerState().FarthestUnlockedLevelHumanNumber(), 1);
        EXPECT_FALSE(PuzzleGame::PlayerState().IsPayingUser() || PuzzleGame::PlayerState().IsVIP());
        const int lives = PuzzleGame::PlayerState().Lives();
        game.Get<IInventoryManager>()->Add(InventoryItem::Life, -1, "test");
        EXPECT_EQ(PuzzleGame::PlayerState().Lives(), lives - 1);

        std::string news;
        const auto unlocked = PuzzleGame::LevelFlow().LevelUnlocked.Subscribe(
            [&](const LevelProxy& level) { news += std::to_string(level.HumanNumber()); });
        const auto resumed = PuzzleGame::SyncPoints().OnApplicationWillEnterForeground.Subscribe([&] { news += "r"; });
        const auto events = game.Get<IGameEventManager>();
        const LevelProxy third("Main", {2});
        events->Emit(GameEventType::MainLevelCompletedFirstTime, third);
        events->Emit(static_cast<GameEventType>(24), third);
        ActivityManager::onResumeEvent.Raise();
        EXPECT_EQ(news, "3r");
    }
    EXPECT_ANY_THROW(PuzzleGame::PlayerState()) << "no game runs";
}
