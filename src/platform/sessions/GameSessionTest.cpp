#include <gtest/gtest.h>

#include "engine/scene/Scene.h"
#include "platform/ActivityManager.h"
#include "platform/GameSessions.h"
#include "platform/SystemInfo.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Provider final : IGameSessionManagerProvider {
    bool isOnAMap = true;
    int pause = 100;
    std::shared_ptr<const GameSessionConfig> Configuration() const override {
        return std::make_shared<GameSessionConfig>(GameSessionConfig{pause});
    }
    bool IsOnAMap() const override { return isOnAMap; }
};

struct GameSessionTest : testing::Test {
    GameSessionTest() {
        SetVersion("1.2.3");
        manager.newSessionStarted.SubscribeForever([this] { ++sessions; });
    }
    ~GameSessionTest() override { SystemInfoHelper::SetFacts({}); }

    static void SetVersion(const char* version) {
        DeviceFacts facts;
        facts.versionName = version;
        SystemInfoHelper::SetFacts(facts);
    }
    // Lets the player act after this many seconds, and returns how many sessions that has begun.
    int ActAfter(double seconds) {
        clock->Move(seconds);
        sessions = 0;
        manager.PlayerActed();
        return sessions;
    }

    std::shared_ptr<SettableClock> clock =
        std::make_shared<SettableClock>(DateTime::Of(2026, 12, 18, 2, 5, 50, DateTime::Kind::Utc));
    std::shared_ptr<Provider> provider = std::make_shared<Provider>();
    GameSessionManager manager{provider, clock};
    int sessions = 0;
};

}  // namespace

TEST_F(GameSessionTest, BeginsWithTheGameAfterALongBreakOrAnUpdate) {
    EXPECT_FALSE(manager.HasPendingSessionForRecipient(this));
    manager.Begin();
    EXPECT_EQ(VantrelPlayerPrefs::GetString("DirectorLastMinimise"), "0:18/12/2026 02:05:50");
    const struct {
        double secondsAway;
        const char* version;
        int expected;
    } cases[] = {{100, "1.2.3", 0}, {101, "1.2.3", 1}, {-1000, "1.2.3", 0},
                 {1, "2.2.3", 0},   {1, "2.3.3", 1},   {1, "2.3.4", 1}};
    for (const auto& [secondsAway, version, expected] : cases) {
        clock->Move(secondsAway);
        SetVersion(version);
        sessions = 0;
        manager.Begin();
        EXPECT_EQ(sessions, expected) << secondsAway << " " << version;
    }
    VantrelPlayerPrefs::SetString("DirectorLastMinimise", "damaged");
    sessions = 0;
    manager.Begin();
    EXPECT_EQ(sessions, 1);
}

TEST_F(GameSessionTest, BeginsWhenThePlayerComesBackToAWindowThatHeLeftAlone) {
    int returns = 0;
    const auto counted = ActivityManager::onResumeEvent.Subscribe([&] { ++returns; });
    EXPECT_EQ(ActAfter(100), 0);
    clock->Set(86400);
    EXPECT_EQ(ActAfter(1), 0);
    EXPECT_EQ(returns, 0);
    EXPECT_EQ(ActAfter(101), 1);
    EXPECT_EQ(returns, 1);
    clock->Move(101);
    ActivityManager::Resume();  // the game was minimised meanwhile
    EXPECT_EQ(ActAfter(0), 1);
    EXPECT_EQ(returns, 2);
    for (const int slip : {0, -1}) {
        provider->pause = slip;
        EXPECT_EQ(ActAfter(0) + ActAfter(10), 0) << "each tap would ask all servers for news";
    }
}

TEST_F(GameSessionTest, IsCountedOnTheMapAndConsumedByEachForHimself) {
    manager.Begin();
    manager.ConsumeSessionForRecipient(this);
    EXPECT_FALSE(manager.HasPendingSessionForRecipient(this));
    EXPECT_TRUE(manager.HasPendingSessionForRecipient(&manager));
    provider->isOnAMap = false;
    EXPECT_EQ(ActAfter(1000), 0);
    EXPECT_EQ(ActAfter(10), 0);
    provider->isOnAMap = true;
    EXPECT_EQ(ActAfter(10), 1);
    EXPECT_TRUE(manager.HasPendingSessionForRecipient(this));
}
