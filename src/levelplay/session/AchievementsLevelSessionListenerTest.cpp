#include "levelplay/session/AchievementsLevelSessionListener.h"

#include "boot/GameEventsSystemBuilder.h"
#include "levelplay/session/LevelTest.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

class AchievementsListenerTest : public LevelTest {
protected:
    // What was told of a kind of event, as "value value".
    std::string Told(int type) {
        std::string text;
        for (const auto& [told, value] : events) {
            if (told == type) text += (text.empty() ? "" : " ") + std::to_string(value);
        }
        return text;
    }
    void Play(int level, LevelSessionState end) {
        LevelRun run(LevelProxy("Main", {level}), services);
        const AchievementsLevelSessionListener listener(run.Session());
        run.Session().SetState(end);
    }

    LevelServices services{.gameEvents = GameEventsSystemBuilder().Build().gameEventManager};
    std::vector<std::pair<int, int>> events;
    Subscription all = services.gameEvents->onGameEvent.Subscribe(
        [this](const GameEvent& event) { events.emplace_back(event.type, event.value); });
};

TEST_F(AchievementsListenerTest, AShotIsToldStepByStep) {
    auto level = MakeLevel("r . . . . R R . . . . .");
    level->enabledPowerupColors = {MatchFlag::Red};
    LevelRun run(level, services);
    const AchievementsLevelSessionListener listener(run.Session());
    run.Session().BallQueue().SwapQueuedPieces();
    run.Session().Powers()[MatchFlag::Red]->Activate();
    ASSERT_TRUE(ShootAt(run, 17));
    std::string order;
    for (const auto& [type, value] : events) order += std::to_string(type) + " ";
    EXPECT_THAT(order, testing::StartsWith("1 13 14 8 "));
    EXPECT_THAT(order, testing::EndsWith(" 7 "));
    EXPECT_THAT(Told(GameEventType::GotPoints), testing::EndsWith(std::to_string(run.Session().Points())));
    EXPECT_FALSE(Told(GameEventType::PieceCleared).empty());
}

// Ice that cracks leaves a bubble behind, so the board doesn't count it as cleared.
TEST_F(AchievementsListenerTest, IceThatCracksIsTold) {
    LevelRun run(MakeLevel("r . . . * R R . . . . ."), services);
    const AchievementsLevelSessionListener listener(run.Session());
    std::string cleared;
    const Subscription pieces = services.gameEvents->onGameEvent.Subscribe([&](const GameEvent& event) {
        if (const auto* piece = event.context.As<TWPiece>()) cleared += piece->TypeId().ToString() + " ";
    });
    ASSERT_TRUE(ShootAt(run, 17));
    EXPECT_THAT(cleared, testing::HasSubstr("FrozenPiece"));
}

// The achievements must hear of the victory before the celebration pays out balls and pieces one by one, because the
// player may close the game in it.
TEST_F(AchievementsListenerTest, AVictoryIsToldWithTheLastCat) {
    LevelRun run(MakeLevel("r r . . . . . . . . . ."), services);
    const AchievementsLevelSessionListener listener(run.Session());
    run.Session().SetState(LevelSessionState::ReadyForAftermath);
    const std::string certain = std::to_string(run.Session().FinalPoints());
    EXPECT_EQ(Told(GameEventType::GotPoints), certain);
    EXPECT_EQ(events.back().first, GameEventType::LevelWon);
    EXPECT_LT(run.Session().Points(), run.Session().FinalPoints());
    events.clear();
    run.PlayAftermath();
    for (const auto& [type, value] : events) {
        if (type == GameEventType::GotPoints) EXPECT_EQ(std::to_string(value), certain) << "the last one told counts";
    }
    EXPECT_EQ(Told(GameEventType::LevelWon), "");
}

TEST_F(AchievementsListenerTest, LossesAreCountedForOneLevelInARow) {
    using enum LevelSessionState;
    for (const auto& [level, end] : {std::pair(1, Failed), {1, Abandoned}, {1, Failed}, {2, Failed}, {1, Failed}})
        Play(level, end);
    EXPECT_EQ(Told(GameEventType::FailedLevelInRow), "1 2 1 1");
    Play(3, ReadyForAftermath);
    Play(1, Failed);
    EXPECT_EQ(Told(GameEventType::FailedLevelInRow), "1 2 1 1 1");
    EXPECT_EQ(Told(GameEventType::MainLevelCompletedFirstTime), "4");
    Play(30, ReadyForAftermath);  // a level inside a gate
    EXPECT_EQ(Told(GameEventType::MovesLeftAfterLevel30), "");
    Play(32, ReadyForAftermath);
    EXPECT_NE(Told(GameEventType::MovesLeftAfterLevel30), "");
}

}  // namespace
