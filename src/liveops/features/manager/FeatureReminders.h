#pragma once

#include <functional>
#include <memory>

#include "liveops/features/FeatureTypeHandler.h"
#include "platform/LocalNotifications.h"
#include "runtime/DateHelper.h"

// Reminds the player on this device, whose clock may be another than the backend's, before an instance ends.
class FeatureReminders {
public:
    FeatureReminders(std::shared_ptr<LocalNotifications::IScheduler> notifications,
                     std::shared_ptr<IVantrelDateTime> deviceClock)
        : notifications(std::move(notifications)), deviceClock(std::move(deviceClock)) {}

    // Schedules the reminders of an instance in place of its former ones.
    void Schedule(const IFeatureTypeHandler& handler, const FeatureInstance& instance, int secondsLeft) const;
    void Cancel(const std::string& id) const;
    void CancelAllBut(const std::vector<FeatureInstance>& running) const;

private:
    void CancelIf(const std::function<bool(const std::string& instance)>& isPointless) const;

    std::shared_ptr<LocalNotifications::IScheduler> notifications;
    std::shared_ptr<IVantrelDateTime> deviceClock;
};
