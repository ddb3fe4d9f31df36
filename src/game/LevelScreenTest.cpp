#include <unistd.h>

#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/boot/Boot.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/screen/GameView.h"
#include "ui/UIViewManager.h"

namespace {

// The whole game, with its first level on the screen.
class LevelScreen : public testing::Test {
protected:
    LevelScreen() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        application.emplace(
            ApplicationOptions{.title = "test", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder});
        boot = std::make_shared<Boot>(*application);
        boot->Start();
        for (int i = 0; i < 600 && !view; ++i) {
            application->Frame();
            view = UIViewManager::Instance().FindView<GameView>();
        }
        Play(1);
    }
    ~LevelScreen() override {
        boot.reset();
        application.reset();
        std::filesystem::remove_all(folder);
    }

    void Play(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) application->Frame();
    }
    std::string Pose() const { return view->cannonOperator->catSkeleton->Current()->animation.name; }

    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("dabbleroo-level-" + std::to_string(getpid()));
    std::optional<Application> application;
    std::shared_ptr<Boot> boot;
    GameView* view = nullptr;
};

}  // namespace

TEST_F(LevelScreen, TheCaptainThrowsAndHasMoods) {
    ASSERT_TRUE(view);
    EXPECT_EQ(Pose(), "Idle");
    view->Session().ShotFired.Raise();
    EXPECT_EQ(Pose(), "Throw");
    Play(1.5f);
    EXPECT_EQ(Pose(), "Idle");
    view->Session().BallQueue().SetBallsLeft(5);
    EXPECT_EQ(Pose(), "Idle_sad");
}

TEST_F(LevelScreen, ASavedCatComesDownToItsPlace) {
    ASSERT_TRUE(view);
    GoalPiece* goal = nullptr;
    for (Piece* piece : view->Board().GetAllPiecesOnBoard()) {
        if (!goal) goal = dynamic_cast<GoalPiece*>(piece);
    }
    ASSERT_TRUE(goal);
    Handle<SavedKitten> kitten;
    const auto spawned = view->savedKittens->KittenSpawned.Subscribe([&](SavedKitten& saved) { kitten = &saved; });
    view->Session().Turn().PieceCleared.Raise(*goal, 500, {});
    ASSERT_TRUE(kitten);
    EXPECT_NEAR(kitten->Owner().Position().y, goal->Owner().Position().y, 0.1f);
    EXPECT_FALSE(kitten->IsLanded());
    Play(2.8f);
    EXPECT_TRUE(kitten->IsLanded());
    EXPECT_EQ(kitten->skeleton->Current()->animation.name, "Kitten1_IdleGround");
}

// The sanitizers watch the end.
TEST_F(LevelScreen, TheGameMayEndWhileABallFlies) {
    ASSERT_TRUE(view);
    view->cannon->CalculateAim({0, 300});
    view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    Play(0.3f);
    EXPECT_TRUE(view->Session().IsTurnResolving);
}
