#pragma once

#include "analytics/Analytics.h"
#include "notifications/DesktopNotices.h"
#include "platform/LocalNotifications.h"
#include "runtime/DateHelper.h"
#include "runtime/Stored.h"

namespace LocalNotifications {

// Keeps all notifications that are still to come, even while the player wants none, and hands them to the desktop. The
// desktop forgets them when its session ends, so each start of the game hands them over again.
class Scheduler final : public IScheduler {
public:
    Scheduler(std::shared_ptr<IDesktopNotices> desktop, std::shared_ptr<IAnalytics> analytics,
              std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());

    bool IsSupported() const override { return desktop->IsSupported(); }
    void EnableNotifications() override;
    void DisableNotifications() override;
    bool AreNotificationsEnabled() const override { return settings->NotificationsAreEnabled; }
    void ScheduleNotification(Notification notification) override;
    void CancelNotification(std::string_view id) override;
    bool Contains(std::string_view id) const override;
    std::vector<std::string> Ids() const override;

private:
    struct PersistentSettings {
        bool NotificationsAreEnabled = true;
        static void Describe(auto& type) {
            type.Json("notificationsAreEnabled", &PersistentSettings::NotificationsAreEnabled);
        }
    };
    struct Wanted {
        std::vector<Notification> notifications;
        static void Describe(auto& type) { type.Json("notifications", &Wanted::notifications); }
    };

    bool IsToCome(const Notification& notification) const { return notification.UtcWhen >= clock->UtcNow(); }
    void Send(const Notification& notification);
    void SendAll();

    std::shared_ptr<IDesktopNotices> desktop;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IVantrelDateTime> clock;
    Stored<PersistentSettings> settings{"LocalNotifications", "Enabled"};
    Stored<Wanted> wanted{"LocalNotifications", "Notifications"};
    Subscription failed;
};

}  // namespace LocalNotifications
