// What the device shows at a set time while the game isn't open.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "base/DateTime.h"

namespace LocalNotifications {

struct Notification {
    std::string Id;
    std::string Body;
    DateTime UtcWhen;
    int BadgeCount = 1;
};

class IScheduler {
public:
    virtual ~IScheduler() = default;
    virtual void ScheduleNotification(Notification notification) = 0;  // takes the place of one with the same id
    virtual void CancelNotification(std::string_view id) = 0;
    virtual bool Contains(std::string_view id) const = 0;
};

// On a desktop nobody shows them: they are kept in a list.
class NotificationList final : public IScheduler {
public:
    void ScheduleNotification(Notification notification) override {
        CancelNotification(notification.Id);
        notifications.push_back(std::move(notification));
    }
    void CancelNotification(std::string_view id) override {
        std::erase_if(notifications, [id](const Notification& notification) { return notification.Id == id; });
    }
    bool Contains(std::string_view id) const override {
        return std::ranges::find(notifications, id, &Notification::Id) != notifications.end();
    }

    std::vector<Notification> notifications;
};

}  // namespace LocalNotifications
