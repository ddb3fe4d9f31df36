#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "notifications/DesktopNotices.h"
#include "platform/LocalNotifications.h"

struct LocalNotificationsSystem {
    std::shared_ptr<LocalNotifications::IScheduler> scheduler;
};
class LocalNotificationsSystemBuilder final
    : public SystemBuilder<LocalNotificationsSystem, IAnalytics, IDesktopNotices> {
public:
    using SystemBuilder::SystemBuilder;
    LocalNotificationsSystem Build() override;
};
