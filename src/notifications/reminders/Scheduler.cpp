#include "notifications/reminders/Scheduler.h"

#include "analytics/BasicEvent.h"
#include "analytics/ClientErrorEvent.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "notifications/LocalNotificationsSystemBuilder.h"

namespace LocalNotifications {

namespace {

struct ScheduledEvent : BasicEvent {
    std::optional<std::string> Notification, Time, NotificationId;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"localNotificationScheduled"});
        type.Parameter("Notification", &ScheduledEvent::Notification, requiredParameter)
            .Parameter("Time", &ScheduledEvent::Time, requiredParameter)
            .Parameter("NotificationId", &ScheduledEvent::NotificationId, requiredParameter);
    }
};

}  // namespace

Scheduler::Scheduler(std::shared_ptr<IDesktopNotices> desktop, std::shared_ptr<IAnalytics> analytics,
                     std::shared_ptr<IVantrelDateTime> clock)
    : desktop(std::move(desktop)), analytics(std::move(analytics)), clock(std::move(clock)) {
    failed = this->desktop->failed.Subscribe([this](const std::string& notice) {
        this->analytics->LogEvent(ClientErrorEvent::Here("LocalNotificationsSchedulingException", notice));
    });
    this->desktop->CancelAll();  // includes notices that are shown now, since the player is in the game
    if (AreNotificationsEnabled()) SendAll();
}

void Scheduler::EnableNotifications() {
    if (AreNotificationsEnabled()) return;
    settings.Set({true});
    SendAll();
}

void Scheduler::DisableNotifications() {
    if (!AreNotificationsEnabled()) return;
    settings.Set({false});
    desktop->CancelAll();
}

void Scheduler::ScheduleNotification(Notification notification) {
    if (Text::Trim(notification.Id).empty()) return;
    // The reminder of the daily quest is scheduled again whenever the settings are saved. If nothing has changed, there
    // is nothing to do.
    if (IsToCome(notification) && std::ranges::count(wanted->notifications, notification) > 0) return;
    std::erase_if(wanted->notifications,
                  [&](const Notification& old) { return old.Id == notification.Id || !IsToCome(old); });
    if (IsToCome(notification)) wanted->notifications.push_back(notification);
    wanted.Save();
    if (!IsToCome(notification)) return desktop->Cancel(notification.Id);
    if (AreNotificationsEnabled()) Send(notification);
    ScheduledEvent event;
    event.Notification = notification.Body;
    event.Time = std::to_string(static_cast<std::int64_t>(notification.UtcWhen.ToUnixSeconds()));
    event.NotificationId = notification.Id;
    analytics->LogEvent(event);
}

void Scheduler::CancelNotification(std::string_view id) {
    const auto isThis = [id](const Notification& notification) { return notification.Id == id; };
    if (std::erase_if(wanted->notifications, isThis) == 0) return;
    wanted.Save();
    if (AreNotificationsEnabled()) desktop->Cancel(id);
}

bool Scheduler::Contains(std::string_view id) const {
    return std::ranges::any_of(wanted->notifications, [&](const Notification& notification) {
        return notification.Id == id && IsToCome(notification);
    });
}

std::vector<std::string> Scheduler::Ids() const {
    std::vector<std::string> ids;
    std::ranges::transform(wanted->notifications, std::back_inserter(ids), &Notification::Id);
    return ids;
}

void Scheduler::Send(const Notification& notification) {
    desktop->Show(
        {.id = notification.Id, .text = notification.Body, .when = notification.UtcWhen, .end = notification.UtcEnd});
}

void Scheduler::SendAll() {
    // Drops the notifications whose time has passed, so that they don't come again if the clock is set back.
    std::erase_if(wanted->notifications, [this](const Notification& notification) { return !IsToCome(notification); });
    wanted.Save();
    for (const Notification& notification : wanted->notifications) Send(notification);
}

}  // namespace LocalNotifications

LocalNotificationsSystem LocalNotificationsSystemBuilder::Build() {
    const auto& [analytics, desktop] = needed;
    return {std::make_shared<LocalNotifications::Scheduler>(desktop, analytics)};
}
template BuilderInfo BuilderOf<LocalNotificationsSystemBuilder>();
