#include <gtest/gtest.h>

#include "engine/scene/Scene.h"
#include "platform/GameSessions.h"
#include "platform/SystemInfo.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Provider final : IGameSessionManagerProvider {
    bool isOnAMap = true;
    std::shared_ptr<const GameSessionConfig> Configuration() const override {
        return std::make_shared<GameSessionConfig>(GameSessionConfig{100});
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
    // How many sessions began with this return.
    int ComeBackAfter(double seconds) {
        manager.FocusChanged(false);
        clock->Move(seconds);
        sessions = 0;
        manager.FocusChanged(true);
        return sessions;
    }

    std::shared_ptr<SettableClock> clock =
        std::make_shared<SettableClock>(DateTime::Of(2026, 12, 18, 2, 5, 50, DateTime::Kind::Utc));
    std::shared_ptr<Provider> provider = std::make_shared<Provider>();
    GameSessionManager manager{provider, clock};
    int sessions = 0;
};

}  // namespace

TEST_F(GameSessionTest, BeginsAfterALongBreakOrAnUpdate) {
    EXPECT_FALSE(manager.HasPendingSessionForRecipient(this));
    manager.CheckNewSession();
    EXPECT_EQ(sessions, 1);
    EXPECT_EQ(VantrelPlayerPrefs::GetString("DirectorLastMinimise"), "0:18/12/2026 02:05:50");
    EXPECT_EQ(ComeBackAfter(100), 0);
    EXPECT_EQ(ComeBackAfter(101), 1);
    EXPECT_EQ(ComeBackAfter(-1000), 0);
    for (const auto& [version, expected] : {std::pair{"2.2.3", 0}, {"2.3.3", 1}, {"2.3.4", 1}}) {
        SetVersion(version);
        EXPECT_EQ(ComeBackAfter(1), expected) << version;
    }
    VantrelPlayerPrefs::SetString("DirectorLastMinimise", "damaged");
    sessions = 0;
    manager.CheckNewSession();
    EXPECT_EQ(sessions, 1);
}

TEST_F(GameSessionTest, IsCountedOnTheMapAndConsumedByEachForHimself) {
    manager.CheckNewSession();
    manager.ConsumeSessionForRecipient(this);
    EXPECT_FALSE(manager.HasPendingSessionForRecipient(this));
    EXPECT_TRUE(manager.HasPendingSessionForRecipient(&manager));
    provider->isOnAMap = false;
    EXPECT_EQ(ComeBackAfter(1000), 0);
    provider->isOnAMap = true;
    sessions = 0;
    manager.FocusChanged(true);
    EXPECT_EQ(sessions, 1);
    EXPECT_TRUE(manager.HasPendingSessionForRecipient(this));
}
