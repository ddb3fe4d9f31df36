// What the device shows at a set time while the game isn't open.
#pragma once

#include <algorithm>
#include <iterator>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/DateTime.h"

namespace LocalNotifications {

struct Notification {
    std::string Id;
    std::string Body;
    DateTime UtcWhen;
    std::optional<DateTime> UtcEnd = {};  // nobody needs it any more

    bool operator==(const Notification&) const = default;
    static void Describe(auto& type) {
        type.Json("id", &Notification::Id).Json("body", &Notification::Body).Json("utcWhen", &Notification::UtcWhen);
        type.Json("utcEnd", &Notification::UtcEnd);
    }
};

class IScheduler {
public:
    virtual ~IScheduler() = default;
    virtual bool IsSupported() const = 0;  // when false, nobody sees them, and the settings have no switch for them

    // The player's switch. While notifications are off, the scheduled ones are kept for the time when he switches them
    // on again.
    virtual void EnableNotifications() = 0;
    virtual void DisableNotifications() = 0;
    virtual bool AreNotificationsEnabled() const = 0;

    virtual void ScheduleNotification(Notification notification) = 0;  // takes the place of one with the same id
    virtual void CancelNotification(std::string_view id) = 0;
    virtual bool Contains(std::string_view id) const = 0;  // one that is still to come
    virtual std::vector<std::string> Ids() const = 0;
};

// Keeps them in a list, and shows none: for tests and samples.
class NotificationList final : public IScheduler {
public:
    bool IsSupported() const override { return true; }
    void EnableNotifications() override { isEnabled = true; }
    void DisableNotifications() override { isEnabled = false; }
    bool AreNotificationsEnabled() const override { return isEnabled; }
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
    std::vector<std::string> Ids() const override {
        std::vector<std::string> ids;
        std::ranges::transform(notifications, std::back_inserter(ids), &Notification::Id);
        return ids;
    }

    std::vector<Notification> notifications;
    bool isEnabled = true;
};

}  // namespace LocalNotifications
