#include "map/NotificationManager.h"

#include <optional>

#include "platform/ActivityManager.h"
#include "platform/L.h"

namespace {

using Type = NotificationManager::NotificationType;

constexpr const char *questId = "dailyQuest3HoursLeftNotification", *returnId = "returnToGame";

struct NotificationInfo {
    std::string notificationID, alertBody;
    int dayHour;
    TimeSpan validFor = {};  // zero: for ever
};

std::optional<NotificationInfo> GetNotificationInfo(Type type, IRandom& random) {
    constexpr const char* invitations[] = {"The kittens are waiting for you. Come and play!",
                                           "The cats are missing you! Come back soon!",
                                           "The cats are already lining up to see you!"};
    switch (type) {
        case Type::DailyQuest3HoursLeft:
            return {{questId, L::Get("Your daily quest expires in 3 hours. Don't miss it!"), 21,
                     TimeSpan::FromSeconds(3 * 3600)}};
        case Type::TournamentEnd:
            return {
                {"tournamentEndNotification", L::Get("Your tournament is over meow. Come and claim your prize!"), 17}};
        case Type::TournamentJoinable:
            return {{"tournamentJoinable", L::Get("A new tournament is open. Come aboard!"), 17}};
        case Type::ReturnToGame:
            return {{returnId, L::Get(invitations[random.Range(0, 3)]), 21}};
        case Type::VipReward:
            return {{returnId, L::Get("You VIC gift is ready! Come and claim it!"), 21}};
    }
    return std::nullopt;
}

DateTime MidnightOf(DateTime moment) {
    const auto parts = moment.GetParts();
    return DateTime::Of(parts.year, parts.month, parts.day, 0, 0, 0, DateTime::Kind::Local);
}

}  // namespace

NotificationManager::NotificationManager(Services given)
    : services(std::move(given)), random(static_cast<int>(services.clock->UtcNow().ticks)) {
    ScheduleNotifications();
    const auto schedule = [this] { ScheduleNotifications(); };
    const auto scheduleQuest = [this] { ScheduleNotificationsForDailyQuests(); };
    subscriptions.push_back(ActivityManager::onResumeEvent.Subscribe(schedule));
    // The settings may now belong to another player.
    subscriptions.push_back(services.settings->settingsSynced.Subscribe(schedule));
    subscriptions.push_back(services.settings->settingsSaved.Subscribe(scheduleQuest));
    subscriptions.push_back(
        services.vip->BonusClaimed.Subscribe([this] { services.scheduler->CancelNotification(returnId); }));
    if (!services.dailyQuest) return;
    subscriptions.push_back(services.dailyQuest->ChallengeReset.Subscribe(scheduleQuest));
    subscriptions.push_back(services.dailyQuest->QuestCompleted.Subscribe(scheduleQuest));
}

void NotificationManager::SetLocalNotificationsBlocked(bool areBlocked) {
    if (areBlocked) {
        services.scheduler->DisableNotifications();
        services.push->DisableSubscription();
    } else {
        services.scheduler->EnableNotifications();
        services.push->EnableSubscription();
    }
}

void NotificationManager::ScheduleNotification(NotificationType type, DateTime moment) {
    const auto info = GetNotificationInfo(type, random);
    if (!info) return;
    const DateTime local = moment.ToLocal();
    const int days = local.GetParts().hour >= info->dayHour ? 1 : 0;
    // The hour is added to midnight in local time, because the clocks may change in between.
    const DateTime when = MidnightOf(local) + TimeSpan::FromDays(days) + TimeSpan::FromSeconds(3600 * info->dayHour);
    LocalNotifications::Notification notification{
        .Id = info->notificationID, .Body = info->alertBody, .UtcWhen = when.ToUtc()};
    if (info->validFor > TimeSpan()) notification.UtcEnd = notification.UtcWhen + info->validFor;
    services.scheduler->ScheduleNotification(std::move(notification));
}

void NotificationManager::CancelNotification(NotificationType type) {
    if (const auto info = GetNotificationInfo(type, random))
        services.scheduler->CancelNotification(info->notificationID);
}

void NotificationManager::ScheduleNotifications() {
    ScheduleNotificationsForDailyQuests();
    const DateTime now = services.clock->UtcNow().ToLocal();
    if (services.vip->UserIsVip() && services.vip->IsBonusPending())
        ScheduleNotification(NotificationType::VipReward, now);
    else
        ScheduleNotification(NotificationType::ReturnToGame, MidnightOf(now) + TimeSpan::FromDays(1));
}

// Schedules a reminder three hours before the quest ends at midnight.
void NotificationManager::ScheduleNotificationsForDailyQuests() {
    const auto& quest = services.dailyQuest;
    if (!quest) return;
    // 0 for a player who has just signed in and has no quest.
    const int daysLeft = quest->IsChallengeAvailable() ? quest->DaysLeftInChallenge() : 0;
    if (daysLeft < 1 || daysLeft > quest->DaysToEndNotification())
        services.scheduler->CancelNotification(questId);
    else
        ScheduleNotification(NotificationType::DailyQuest3HoursLeft,
                             quest->CurrentQuestExpiryEnd() - TimeSpan::FromDays(1));
}
