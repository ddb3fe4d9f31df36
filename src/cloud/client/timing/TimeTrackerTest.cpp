#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "cloud/client/TimeStampManager.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "engine/scene/Scene.h"
#include "runtime/LocalStorage.h"
#include "runtime/SettableClock.h"

namespace {

// The application's life, and the timers of one run of the game.
struct Game {
    Event<> resumed;
    std::shared_ptr<ApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<ITimeTracker> timers;
    std::string expired;

    explicit Game(std::shared_ptr<SettableClock> clock)
        : timers(TimeTrackingSystemBuilder({lifeCycle}).Build(std::move(clock)).timeTracker) {
        timers->timerExpired.SubscribeForever([this](const ITimer& timer) { expired += timer.GetIdentifier(); });
    }
};

struct TimeTrackerTest : testing::Test {
    Scene scene;
};

}  // namespace

TEST_F(TimeTrackerTest, TimersGoOnWhileTheGameIsClosed) {
    const auto clock = std::make_shared<SettableClock>(DateTime::Of(2042, 5, 1, 12, 0, 0, DateTime::Kind::Utc));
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
    // Some listeners subscribe only after the boot.
    game.timers->timerExpired.SubscribeForever([&](const ITimer& timer) {
        if (timer.GetIdentifier() == "short") game.timers->AddTimer("short", 5);
    });
    EXPECT_EQ(game.expired, "");
    scene.Frame();
    scene.Frame();
    EXPECT_EQ(game.expired, "short");
    EXPECT_EQ(game.timers->GetTimer("short")->GetTimeLeftInSeconds(), 5);
}

TEST_F(TimeTrackerTest, CountdownsGoOnForWhoeverIsAway) {
    const auto clock = std::make_shared<SettableClock>();
    constexpr int endless = ITimeTracker::endless;
    const auto left = [&](const std::string& player, const char* timer) {
        Game game(clock);
        game.timers->SetPlayer(player);
        return game.timers->HasTimer(timer) ? game.timers->GetTimer(timer)->GetTimeLeftInSeconds() : -1;
    };
    {
        Game game(clock);
        game.timers->AddTimer("server", endless);
        game.timers->AddTimer("life", 100);
    }
    clock->Move(10);
    EXPECT_EQ(left("mia", "life"), 90) << "she has signed in since";
    EXPECT_EQ(left("ben", "life"), 90) << "he begins with a copy of her game";
    {
        Game game(clock);
        game.timers->RemoveTimer(game.timers->GetTimer("life"));
    }
    clock->Move(20);
    EXPECT_EQ(left("mia", "life"), 70);
    EXPECT_EQ(left("mia", "server"), endless - 30);
    EXPECT_EQ(left("", "life"), 70) << "she has deleted her account";
    EXPECT_EQ(left("ben", "life"), -1);
    EXPECT_EQ(left("ben", "server"), endless - 30);
    {
        Game game(clock);
        game.lifeCycle->BootWasCompleted();
        clock->Set(1000);
        clock->Move(1);
        scene.Frame();
    }
    EXPECT_EQ(left("mia", "life"), 69) << "he has only put the date right";
}

TEST_F(TimeTrackerTest, TimersEndThoughAListenerFails) {
    const auto clock = std::make_shared<SettableClock>();
    Game game(clock);
    game.lifeCycle->BootWasCompleted();
    game.timers->timerExpired.SubscribeForever([](const ITimer& timer) {
        if (timer.GetIdentifier() == "a") Fail("broken");
    });
    std::string heardLater;
    game.timers->timerExpired.SubscribeForever([&](const ITimer& timer) { heardLater += timer.GetIdentifier(); });
    const Log::Capture log;
    for (const char* name : {"a", "b"}) {
        game.timers->AddTimer(name, 5);
        clock->Move(10);
        scene.Frame();
    }
    EXPECT_EQ(game.expired, "ab");
    EXPECT_EQ(heardLater, "ab");
}

TEST_F(TimeTrackerTest, WhoeverSetsTheClockNeitherEndsNorProlongsATimer) {
    const auto clock = std::make_shared<SettableClock>();
    const auto play = [&] {
        clock->Move(1);
        scene.Frame();
    };
    {
        Game game(clock);
        game.lifeCycle->BootWasCompleted();
        game.timers->AddTimer("life", 60);
        int left = 60;
        for (const double seconds : {86400.0, 2.0, -7200.0, -1.0, -86400.0}) {
            play();
            clock->Set(seconds);
            EXPECT_EQ(game.timers->GetTimer("life")->GetTimeLeftInSeconds(), --left) << seconds;
            scene.Frame();
        }
        play();  // for the end of the last timer
    }
    // The next start knows only the date.
    EXPECT_NEAR(Game(clock).timers->GetTimer("life")->GetTimeLeftInSeconds(), 54, 2);
    clock->Set(-3600);
    EXPECT_EQ(Game(clock).timers->GetTimer("life")->GetTimeLeftInSeconds(), 60);
    clock->Move(20);
    EXPECT_EQ(Game(clock).timers->GetTimer("life")->GetTimeLeftInSeconds(), 40);
}

TEST_F(TimeTrackerTest, TimersOfOlderVersionsAreTakenOver) {
    const auto clock = std::make_shared<SettableClock>();
    const std::string start = clock->now.ToLocal().Format("yyyy-MM-dd HH:mm:ss");
    PlayerPrefsSignedString old("PersistedTimeStampManager", "");
    old.Save(R"({"timeStamps":{"lives":{"ts":")" + start +
             R"(","du":1800,"do":false,"sp":12.5},"damaged":{"ts":"soon"}}})");
    clock->Move(100);
    EXPECT_EQ(Game(clock).timers->GetTimer("lives")->GetTimeLeftInSeconds(), 1700);
    EXPECT_EQ(old.Load(), R"({"timeStamps":{}})");
}

TEST_F(TimeTrackerTest, TimeStampsEndOnceAndOutliveAClockSetBack) {
    const auto clock = std::make_shared<SettableClock>();
    const auto play = [&](int halfSeconds) {
        for (int i = 0; i < halfSeconds; ++i) {
            clock->Move(0.5);
            scene.Frame(0.5f);
        }
    };
    {
        TimeStampManager stamps(clock);
        std::string done;
        stamps.timeDone.SubscribeForever([&](const std::string& name) {
            done += name + " ";
            EXPECT_EQ(stamps.GetTimeDuration(name), 3);
            if (done == "again ") stamps.CreateTimeStamp(name, 3);
        });
        stamps.CreateTimeStamp("again", 3);
        stamps.CreateTimeStamp("once", 3);
        stamps.CreateTimeStamp("gone", 3);
        stamps.CreateTimeStamp("long", 100);
        stamps.RemoveTimeStampIfItExist("gone");
        play(4);
        EXPECT_EQ(done, "");
        EXPECT_FALSE(stamps.TimeStampExist("gone"));
        clock->Move(-3600);  // the half second in which the clock is set doesn't count
        play(10);
        EXPECT_EQ(done, "again once again ");
        EXPECT_EQ(stamps.GetTimePassedInSeconds("nobody"), 0);
        EXPECT_EQ(stamps.GetTimeLeftInSeconds("long"), 94);
        stamps.PerformSaveIfNeeded();
    }
    TimeStampManager stamps(clock);
    EXPECT_FALSE(stamps.TimeStampExist("once"));
    EXPECT_EQ(stamps.GetTimeLeftInSeconds("long"), 94);
}
