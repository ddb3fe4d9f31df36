#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/CloudSynchronizationHandler.h"

struct CloudSynchronizationHandlerSystem {
    std::shared_ptr<ICloudSynchronizationHandler> cloudSynchronizationHandler;
};
struct CloudSynchronizationHandlerSystemBuilder final
    : SystemBuilder<CloudSynchronizationHandlerSystem, ICloudSynchronizer, IApplicationLifeCycleEvents,
                    IDeviceRegistrator, CloudResponseEvents, ISynchronizationEvents> {
    CloudSynchronizationHandlerSystem Build();
};
