#include <gtest/gtest.h>

#include "analytics/Analytics.h"
#include "base/Log.h"
#include "boot/ManagerRepository.h"
#include "boot/RequestSwitch.h"
#include "engine/app/Time.h"
#include "notifications/links/DeepLinking.h"
#include "notifications/push/PushServiceManager.h"
#include "notifications/reminders/Scheduler.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"
#include "runtime/SettableClock.h"

namespace {

// Notes which notices it was asked to show or cancel.
struct Desktop final : IDesktopNotices {
    bool IsSupported() const override { return true; }
    void Show(DesktopNotice notice) override {
        told +=
            fmt::format("show {} '{}'{}; ", notice.id, notice.text, notice.when ? notice.when->Format(" HH:mm") : "");
    }
    void Cancel(std::string_view id) override { told += fmt::format("cancel {}; ", id); }
    void CancelAll() override { told += "cancel all; "; }
    std::string Told() { return std::exchange(told, {}); }
    std::string told;
};

struct NotificationsTest : testing::Test {
    std::shared_ptr<Desktop> desktop = std::make_shared<Desktop>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();  // 1 May 2024, 12:00
    LocalNotifications::Notification At(const char* id, int hour, const char* text = "Come!") {
        return {.Id = id, .Body = text, .UtcWhen = DateTime::Of(2024, 5, 1, hour, 0, 0, DateTime::Kind::Utc)};
    }
};

}  // namespace

TEST_F(NotificationsTest, RemindersOutlastTheGameAndTheSessionOfTheDesktop) {
    using LocalNotifications::Scheduler;
    {
        Scheduler scheduler(desktop, analytics, clock);
        scheduler.ScheduleNotification(At("quest", 15));
        scheduler.ScheduleNotification(At("quest", 15));
        scheduler.ScheduleNotification(At("back", 20));
        scheduler.ScheduleNotification(At("back", 21, "Now!"));
        scheduler.ScheduleNotification(At("past", 11));
        scheduler.ScheduleNotification(At(" ", 13));
        scheduler.CancelNotification("nobody");
        EXPECT_EQ(
            desktop->Told(),
            "cancel all; show quest 'Come!' 15:00; show back 'Come!' 20:00; show back 'Now!' 21:00; cancel past; ");
        EXPECT_FALSE(scheduler.Contains("past"));
        EXPECT_EQ(analytics->events.size(), 3u);
        EXPECT_EQ(analytics->events.at(0).parameters["Time"].ToText(), "1714575600");
    }
    clock->Move(4 * 3600);
    Scheduler scheduler(desktop, analytics, clock);
    EXPECT_EQ(desktop->Told(), "cancel all; show back 'Now!' 21:00; ");
    scheduler.CancelNotification("back");
    EXPECT_EQ(desktop->Told(), "cancel back; ");
    EXPECT_FALSE(scheduler.Contains("back"));
    clock->Move(-8 * 3600);  // set back: notices that the player has seen don't come again
    LocalNotifications::Scheduler next(desktop, analytics, clock);
    EXPECT_EQ(desktop->Told(), "cancel all; ");
}

TEST_F(NotificationsTest, WhoWantsNoRemindersGetsThemWhenHeWantsThemAgain) {
    LocalNotifications::Scheduler scheduler(desktop, analytics, clock);
    scheduler.ScheduleNotification(At("back", 20));
    scheduler.DisableNotifications();
    desktop->Told();
    scheduler.ScheduleNotification(At("quest", 15));
    EXPECT_EQ(analytics->events.size(), 2u);
    scheduler.CancelNotification("back");
    LocalNotifications::Scheduler next(desktop, analytics, clock);
    EXPECT_EQ(desktop->Told(), "cancel all; ");
    next.EnableNotifications();
    EXPECT_EQ(desktop->Told(), "show quest 'Come!' 15:00; ");
}

TEST_F(NotificationsTest, MessagesAreSeenUnlessTheyAreOld) {
    ManagerRepository repository;
    repository.Register<IAnalytics>(analytics);
    std::string next = "old", heard;
    int number = 0;
    const auto manager = std::make_shared<PushServiceManager>(
        PushServiceManager::Service{}, desktop, [&](HttpRequest request, EnumeratorResult<PostAnswer> answer) {
            answer.value.body = request.url == "register"
                                    ? R"({"playerId": "me", "token": "t"})"
                                    : fmt::format(R"({{"n": {}, "messages": [{{"body": "{}"}}]}})", ++number, next);
            return Routine();
        });
    const auto hearing = manager->PushNotificationReceived.Subscribe(
        [&](const PushNotificationData& message) { heard += message.body + " "; });
    manager->EnableSubscription();  // the switch in the settings says yes, too
    EXPECT_TRUE(manager->IsRegisteredForNotifications()) << "nobody asks him again while the service can't be reached";
    Fiber looks(FiberBucket::Manual);
    looks.Start(manager->LookNowAndThen());
    const auto wait = [&] {
        for (int i = 0; i < 5; ++i) looks.Step();
        Time::NextFrame(30);
    };
    wait();
    EXPECT_EQ(desktop->Told(), "");
    next = "new";
    wait();
    EXPECT_EQ(desktop->Told(), "show push 2 0 'new'; ");
    next = "older";
    manager->Returned();
    wait();
    EXPECT_EQ(desktop->Told(), "");
    RequestSwitch::Block();  // he is back in a level
    manager->Returned();
    wait();
    next = "newer";
    wait();
    RequestSwitch::Release();
    wait();
    EXPECT_EQ(desktop->Told(), "show push 5 0 'newer'; ");
    manager->DisableSubscription();
    next = "unwanted";
    wait();
    EXPECT_EQ(heard, "old new older older newer ");
    manager->EnableSubscription();
    wait();
    EXPECT_EQ(heard, "old new older older newer unwanted ");
    EXPECT_EQ(desktop->Told(), "") << "it came while the player wanted none";
}

TEST_F(NotificationsTest, RegistersOnlyWhereTheServiceAsksForIt) {
    ManagerRepository repository;
    repository.Register<IAnalytics>(analytics);
    std::string answer, asked, heard;
    const auto manager = std::make_shared<PushServiceManager>(
        PushServiceManager::Service{}, desktop, [&](HttpRequest request, EnumeratorResult<PostAnswer> posted) {
            asked += request.url + " ";
            posted.value.body = answer;
            return Routine();
        });
    const auto hearing = manager->PushNotificationReceived.Subscribe(
        [&](const PushNotificationData& message) { heard += message.body + " "; });
    manager->EnableSubscription();
    Fiber looks(FiberBucket::Manual);
    looks.Start(manager->LookNowAndThen());
    const auto answered = [&](const char* with) {
        answer = with;
        for (int i = 0; i < 5; ++i) looks.Step();
        Time::NextFrame(30);
        return std::exchange(asked, {});
    };
    for (const char* useless : {"{}", R"({"playerId": "me"})", R"({"playerId": "me", "token": null})",
                                R"({"token": "t"})", R"({"error": "busy"})", "busy"})
        EXPECT_EQ(answered(useless), "register ") << useless;
    EXPECT_EQ(manager->GetPlayerId(), "");
    EXPECT_TRUE(analytics->events.empty());
    EXPECT_EQ(answered(R"({"playerId": "me", "token": "t", "n": 7, "messages": [{"body": "tea"}]})"), "register next ");
    EXPECT_EQ(answered(R"({"error": "busy"})"), "next ");
    EXPECT_EQ(answered(R"({"n": 8, "messages": [{"body": "soup"}]})"), "next ") << "nothing is missed after a fault";
    EXPECT_EQ(answered("{}"), "next ") << "the installation was forgotten";
    EXPECT_EQ(answered("{}"), "register ");
    EXPECT_EQ(heard, "tea soup ");
    EXPECT_EQ(analytics->events.size(), 1u);
}

TEST_F(NotificationsTest, ReadsLinks) {
    const auto link = DeepLink::Parse("vantrelDABBLEROO://Engagement-Reward/a%20b//c?x=1&y&z=a=b&x=2");
    ASSERT_TRUE(link);
    EXPECT_EQ(link->GetDomain(), "engagement-reward");
    EXPECT_EQ(link->GetPath(), (std::vector<std::string>{"a b", "c"}));
    EXPECT_EQ(link->GetParameters(), (DeepLink::Parameters{{"x", "1"}, {"z", "a=b"}}));
    for (const char* other : {"", "cats", "vantreldabbleroo:cats", "vantreldabbleroo://", "vantreldabbleroo://a/%00"})
        EXPECT_FALSE(DeepLink::Parse(other)) << other;
}

namespace {

struct LinksTest : NotificationsTest {
    struct Handler final : IDeepLinkHandler {
        std::string heard;
        bool isBroken = false;
        std::string GetDomain() const override { return "tea"; }
        void Handle(const DeepLink& link) override {
            heard += link.GetPath().at(0) + " ";
            if (isBroken) throw std::runtime_error("broken");
        }
    };

    void Start() {  // as at the start of a game
        file = std::make_shared<DeepLinkFile>(folder, "vantreldabbleroo");
        controller.emplace(file, registry, analytics);
    }

    const std::filesystem::path folder = testing::TempDir() + "links";
    std::shared_ptr<DeepLinkHandlersRegistry> registry = std::make_shared<DeepLinkHandlersRegistry>();
    std::shared_ptr<Handler> handler = std::make_shared<Handler>(), second = std::make_shared<Handler>();
    std::shared_ptr<DeepLinkFile> file;
    std::optional<DeepLinksController> controller;
};

}  // namespace

TEST_F(LinksTest, ReachTheirHandlerOnceAlsoInAnotherGame) {
    registry->Add(handler);
    registry->Add(second);
    LeaveDeepLink(folder, "vantreldabbleroo://TEA/green");
    LeaveDeepLink(folder, "");  // the player also opens the game by its icon
    Start();
    EXPECT_FALSE(file->IsNew()) << "the start itself looks for it";
    Start();  // the game before was killed
    controller->HandleDeepLink();
    controller->HandleDeepLink();
    EXPECT_EQ(handler->heard, "green ");
    LeaveDeepLink(folder, "vantreldabbleroo://tea/black");
    EXPECT_TRUE(file->IsNew());
    EXPECT_FALSE(file->IsNew());
    handler->isBroken = true;
    const Log::Capture log;
    controller->HandleDeepLink();
    controller->HandleDeepLink();
    EXPECT_EQ(log.Text(), "error: the link 'vantreldabbleroo://tea/black' can't be handled: broken\n");
    EXPECT_EQ(handler->heard, "green black ");
    EXPECT_EQ(second->heard, "");
}

TEST_F(LinksTest, AreTakenFromNobodyElse) {
    registry->Add(handler);
    Start();
    const std::string own = "vantreldabbleroo://";
    const Log::Capture log;
    for (const std::string& other : {std::string(), std::string("file:///etc/passwd"), std::string("https://tea/green"),
                                     own + "tea/" + std::string(2100, 'a')}) {
        LeaveDeepLink(folder, other);
        controller->HandleDeepLink();
        EXPECT_FALSE(Files::Exists(folder / "link"));
    }
    EXPECT_TRUE(analytics->events.empty());
    for (const std::string& strange : {own + "coffee/1", own + "tea/%00", own}) {
        LeaveDeepLink(folder, strange);
        controller->HandleDeepLink();
        EXPECT_EQ(analytics->events.back().parameters["deepLinkUrl"].ToText(), strange);
        EXPECT_EQ(analytics->events.back().parameters["hasHandler"], Json(false));
    }
    EXPECT_EQ(handler->heard, "");
}
