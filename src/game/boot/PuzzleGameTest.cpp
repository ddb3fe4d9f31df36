#include <gtest/gtest.h>
#include <unistd.h>

#include "boot/GameEventManager.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/TestBoots.h"
#include "inventory/IInventoryManager.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/features/PuzzleGame.h"
#include "platform/ActivityManager.h"
#include "runtime/Files.h"

TEST(PuzzleGame, TellsLiveEventsHowTheGameStands) {
    RegisterGameTypes();
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    // Other tests bring levels of their own.
    LevelDatabaseCollection::Instance().Add(Resources::Load<LevelDatabase>("LevelDatabases/Main"));
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("dabbleroo-facade-{}", getpid());
    {
        Application application({.title = "", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder});
        const auto boot = std::make_shared<QuietBoot>(application);
        boot->Start();
        while (!boot->HasBooted()) application.Frame();

        EXPECT_EQ(PuzzleGame::PlayerState().FarthestUnlockedLevelHumanNumber(), 1);
        EXPECT_FALSE(PuzzleGame::PlayerState().IsPayingUser() || PuzzleGame::PlayerState().IsVIP());
        const int lives = PuzzleGame::PlayerState().Lives();
        boot->GetBuildResults().Get<IInventoryManager>()->Add(InventoryItem::Life, -1, "test");
        EXPECT_EQ(PuzzleGame::PlayerState().Lives(), lives - 1);

        std::string news;
        const auto unlocked = PuzzleGame::LevelFlow().LevelUnlocked.Subscribe(
            [&](const LevelProxy& level) { news += std::to_string(level.HumanNumber()); });
        const auto resumed = PuzzleGame::SyncPoints().OnApplicationWillEnterForeground.Subscribe([&] { news += "r"; });
        const auto events = boot->GetBuildResults().Get<IGameEventManager>();
        const LevelProxy third("Main", {2});
        events->Emit(GameEventType::MainLevelCompletedFirstTime, third);
        events->Emit(static_cast<GameEventType>(24), third);
        ActivityManager::onResumeEvent.Raise();
        EXPECT_EQ(news, "3r");
    }
    EXPECT_ANY_THROW(PuzzleGame::PlayerState()) << "no game runs";
    Files::Delete(folder);
}
