#include <gtest/gtest.h>

#include "base/Errors.h"
#include "cloud/client/Configuration.h"
#include "cloud/client/TimeTracking.h"
#include "engine/scene/Scene.h"
#include "platform/SystemInfo.h"
#include "runtime/LocalStorage.h"

namespace {

struct LivesConfig {
    int maximum = 5;
    static void Describe(auto& type) { type.With(ConfigProvider{"LivesConfig"}).Json("Max", &LivesConfig::maximum); }
};

struct Device final : ISystemInfo {
    DeviceFacts facts;
    const DeviceFacts& Facts() const override { return facts; }
};

ConfigurationSystem BuildConfiguration(int versionCode) {
    const auto device = std::make_shared<Device>();
    device->facts.versionCode = versionCode;
    return ConfigurationSystemBuilder(device).Build();
}

struct Clock final : IVantrelDateTime {
    DateTime now = DateTime::Of(2024, 5, 1, 12, 0, 0, DateTime::Kind::Utc);
    DateTime UtcNow() const override { return now; }
    void Move(double seconds) { now = now + TimeSpan::FromSeconds(seconds); }
};

// The application's life, and the timers of one run of the game.
struct Game {
    Event<> resumed;
    std::shared_ptr<ApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<ITimeTracker> timers;
    std::string expired;

    explicit Game(std::shared_ptr<Clock> clock)
        : timers(TimeTrackingSystemBuilder(lifeCycle).Build(std::move(clock)).timeTracker) {
        timers->timerExpired.SubscribeForever([this](const ITimer& timer) { expired += timer.GetIdentifier(); });
    }
};

struct ClientTest : testing::Test {
    ClientTest() { VantrelPlayerPrefs::DeleteAll(); }
    Scene scene;
};

}  // namespace

TEST_F(ClientTest, ConfigurationComesFromTheNewestDocumentOfThisVersion) {
    const ConfigurationSystem first = BuildConfiguration(1);
    const ConfigGetter<LivesConfig> lives = first.configurationGetterFactory->GetConfiguration<LivesConfig>();
    const auto before = lives.Get();
    EXPECT_EQ(before->maximum, 5);
    int updates = 0;
    first.configurationRepository->configurationUpdated.SubscribeForever([&] { ++updates; });
    first.configurationUpdateController->UpdateRepository(Json::Parse(R"({"Version":7,"LivesConfig":{"Max":8}})"));
    first.configurationUpdateController->UpdateRepository(Json());
    EXPECT_EQ(updates, 1);
    EXPECT_EQ(before->maximum, 5);
    EXPECT_EQ(lives.Get()->maximum, 8);

    EXPECT_EQ(BuildConfiguration(1).configurationManager->GetVersion(), 7);
    EXPECT_EQ(BuildConfiguration(2).configurationManager->GetConfig<LivesConfig>()->maximum, 5);
    EXPECT_EQ(ConfigurationRepository(R"({"LivesConfig":[3]})").GetConfig<LivesConfig>()->maximum, 5);
}

TEST_F(ClientTest, TimersGoOnWhileTheGameIsClosed) {
    const auto clock = std::make_shared<Clock>();
    {
        Game game(clock);
        game.timers->AddTimer("short", 10);
        game.timers->AddTimer("long", 100);
        game.timers->AddTimer("gone", 10);
        game.timers->RemoveTimer(game.timers->GetTimer("gone"));
        EXPECT_EQ(game.timers->GetTimer("gone"), nullptr);
    }
    clock->Move(20);
    Game game(clock);
    EXPECT_EQ(game.timers->GetTimer("long")->GetTimeLeftInSeconds(), 80);
    scene.Frame();
    game.lifeCycle->BootWasCompleted();
    game.timers->timerExpired.SubscribeForever([&](const ITimer& timer) {
        if (timer.GetIdentifier() == "short") game.timers->AddTimer("short", 5);
    });
    EXPECT_EQ(game.expired, "");
    clock->Move(1);
    scene.Frame();
    scene.Frame();
    EXPECT_EQ(game.expired, "short");
    EXPECT_EQ(game.timers->GetTimer("short")->GetTimeLeftInSeconds(), 5);
}

TEST_F(ClientTest, ATimerBeginsAnewWhenTheClockWasSetBack) {
    const auto clock = std::make_shared<Clock>();
    Game game(clock);
    game.timers->AddTimer("timer", 60);
    game.lifeCycle->BootWasCompleted();
    clock->Move(-3600);
    game.resumed.Raise();
    clock->Move(10);
    EXPECT_EQ(game.timers->GetTimer("timer")->GetTimeLeftInSeconds(), 50);
}

TEST_F(ClientTest, TimersOfOlderVersionsAreTakenOver) {
    const auto clock = std::make_shared<Clock>();
    const std::string start = clock->now.ToLocal().Format("yyyy-MM-dd HH:mm:ss");
    PlayerPrefsSignedString old("PersistedTimeStampManager", "");
    old.Save(R"({"timeStamps":{"lives":{"ts":")" + start +
             R"(","du":1800,"do":false,"sp":12.5},"damaged":{"ts":"soon"}}})");
    clock->Move(100);
    EXPECT_EQ(Game(clock).timers->GetTimer("lives")->GetTimeLeftInSeconds(), 1700);
    EXPECT_EQ(old.Load(), R"({"timeStamps":{}})");
}
