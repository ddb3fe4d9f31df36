// Which reminders bring the player back, what they say, and when. Each comes at its own hour of the player's day.
#pragma once

#include <memory>
#include <vector>

#include "base/DateTime.h"
#include "cloud/sync/UserSettings.h"
#include "map/IDailyQuest.h"
#include "map/IVip.h"
#include "platform/LocalNotifications.h"
#include "platform/PushNotification.h"
#include "runtime/DateHelper.h"
#include "runtime/Random.h"

class NotificationManager {
public:
    enum class NotificationType : int {
        DailyQuest3HoursLeft = 0,
        TournamentEnd = 1,
        TournamentJoinable = 2,
        ReturnToGame = 3,
        VipReward = 4  // in the place of ReturnToGame
    };
    struct Services {
        std::shared_ptr<LocalNotifications::IScheduler> scheduler;
        std::shared_ptr<IPushNotification> push;
        std::shared_ptr<IUserSettings> settings;
        std::shared_ptr<IVip> vip;
        std::shared_ptr<IDailyQuest> dailyQuest;  // may be null
        std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>();
    };
    explicit NotificationManager(Services services);
    NotificationManager(const NotificationManager&) = delete;

    // Whether notifications are possible at all, and the player's switch for them. It applies both to reminders and to
    // messages from outside.
    bool CanNotify() const { return services.scheduler->IsSupported() || services.push->IsSupported(); }
    bool LocalNotificationsBlocked() const { return !services.scheduler->AreNotificationsEnabled(); }
    void SetLocalNotificationsBlocked(bool areBlocked);
    bool CanRemind() const { return services.scheduler->IsSupported() && !LocalNotificationsBlocked(); }

    // Schedules a reminder at its type's hour on the day of `moment`, or on the next day if that hour has passed by
    // then.
    void ScheduleNotification(NotificationType type, DateTime moment);
    void CancelNotification(NotificationType type);
    void ScheduleNotifications();

private:
    void ScheduleNotificationsForDailyQuests();

    Services services;
    SeededRandom random;  // which words invite him back
    std::vector<Subscription> subscriptions;
};
