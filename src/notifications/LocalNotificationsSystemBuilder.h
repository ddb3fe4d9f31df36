#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "notifications/DesktopNotices.h"
#include "platform/LocalNotifications.h"

struct LocalNotificationsSystem {
    std::shared_ptr<LocalNotifications::IScheduler> scheduler;
};
struct LocalNotificationsSystemBuilder final : SystemBuilder<LocalNotificationsSystem, IAnalytics, IDesktopNotices> {
    LocalNotificationsSystem Build();
};
