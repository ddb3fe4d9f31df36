#include "map/NotificationManager.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "cloud/sync/UserSettingsManager.h"
#include "platform/ActivityManager.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "runtime/SettableClock.h"

namespace {

struct Vip final : IVip {
    bool isVip = false;
    bool UserIsVip() const override { return isVip; }
    bool IsBonusPending() const override { return isVip; }
    void ShowProgram() override {}
};
struct Quest final : IDailyQuest {
    int daysLeft = 1;
    bool isAvailable = true;
    bool IsChallengeAvailable() const override { return isAvailable; }
    int DaysLeftInChallenge() const override { return daysLeft; }
    int DaysToEndNotification() const override { return 1; }
    DateTime CurrentQuestExpiryEnd() const override {
        return DateTime::Of(2026, 5, 12, 0, 0, 0, DateTime::Kind::Local);
    }
};

// In Berlin, where clocks are put forward in the night to 29 March 2026.
struct RemindersTest : testing::Test {
    RemindersTest() {
        setenv("TZ", "Europe/Berlin", 1), tzset();
        clock->now = Local(3, 28, 10).ToUtc();
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
    }

    NotificationManager Start() {
        return NotificationManager({.scheduler = list,
                                    .push = std::make_shared<NoPushNotification>(),
                                    .settings = settings,
                                    .vip = vip,
                                    .dailyQuest = quest,
                                    .clock = clock});
    }
    std::string When(std::string_view id) const {  // in UTC
        for (const auto& notification : list->notifications) {
            if (notification.Id == id) return notification.UtcWhen.Format("d.M. HH:mm");
        }
        return "never";
    }
    static DateTime Local(int month, int day, int hour, int minute = 0) {
        return DateTime::Of(2026, month, day, hour, minute, 0, DateTime::Kind::Local);
    }

    std::shared_ptr<LocalNotifications::NotificationList> list =
        std::make_shared<LocalNotifications::NotificationList>();
    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<Vip> vip = std::make_shared<Vip>();
    std::shared_ptr<Quest> quest = std::make_shared<Quest>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
};

}  // namespace

TEST_F(RemindersTest, ComeAtTheirHourOfThePlayersDay) {
    NotificationManager manager = Start();
    EXPECT_EQ(When("returnToGame"), "29.3. 19:00");  // 21:00 there, also in the night in which the clocks change
    EXPECT_EQ(When("dailyQuest3HoursLeftNotification"), "11.5. 19:00");
    using enum NotificationManager::NotificationType;
    manager.ScheduleNotification(ReturnToGame, Local(3, 10, 20, 59));
    EXPECT_EQ(When("returnToGame"), "10.3. 20:00");
    manager.ScheduleNotification(ReturnToGame, Local(3, 10, 21));
    EXPECT_EQ(When("returnToGame"), "11.3. 20:00");
    manager.ScheduleNotification(TournamentJoinable, Local(3, 10, 17, 30).ToUtc());
    EXPECT_EQ(When("tournamentJoinable"), "11.3. 16:00");
    manager.CancelNotification(TournamentJoinable);
    EXPECT_EQ(When("tournamentJoinable"), "never");
    for (const auto& notification : list->notifications) {
        if (notification.Id == "dailyQuest3HoursLeftNotification")
            EXPECT_EQ(notification.UtcEnd, quest->CurrentQuestExpiryEnd().ToUtc());
        else
            EXPECT_FALSE(notification.UtcEnd);
    }
}

TEST_F(RemindersTest, FollowThePlayer) {
    const NotificationManager manager = Start();
    vip->isVip = true;  // a VIP has signed in
    settings->settingsSynced.Raise();
    EXPECT_EQ(When("returnToGame"), "28.3. 20:00");
    vip->BonusClaimed.Raise();
    EXPECT_EQ(When("returnToGame"), "never");
    clock->now = Local(3, 28, 22).ToUtc();  // today's hour has passed
    ActivityManager::Resume();
    EXPECT_EQ(When("returnToGame"), "29.3. 19:00");
    quest->daysLeft = 2;
    quest->QuestCompleted.Raise();
    EXPECT_EQ(When("dailyQuest3HoursLeftNotification"), "never");
    quest->daysLeft = 1;
    quest->QuestCompleted.Raise();
    EXPECT_NE(When("dailyQuest3HoursLeftNotification"), "never");
    quest->isAvailable = false;  // the next player has no quest
    settings->settingsSynced.Raise();
    EXPECT_EQ(When("dailyQuest3HoursLeftNotification"), "never");
}
