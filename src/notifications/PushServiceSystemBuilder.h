#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "notifications/DesktopNotices.h"
#include "platform/PushNotification.h"

struct PushServiceSystem {
    std::shared_ptr<IPushNotification> pushNotification;
};
struct PushServiceSystemBuilder final
    : SystemBuilder<PushServiceSystem, IConstantsProvider, IApplicationLifeCycleEvents, IDesktopNotices> {
    PushServiceSystem Build();
};
