#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/DeviceSynchronization.h"

// Synchronizes with the backend at the end of boot, on each return to the game, and whenever a module asks for it.
class ICloudSynchronizationHandler {
public:
    virtual ~ICloudSynchronizationHandler() = default;
    virtual void SynchronizeCloud() = 0;
    bool hasSynced = false;  // the device is registered, and the first run has begun
};

struct CloudSynchronizationHandlerSystem {
    std::shared_ptr<ICloudSynchronizationHandler> cloudSynchronizationHandler;
};
class CloudSynchronizationHandlerSystemBuilder final
    : public SystemBuilder<CloudSynchronizationHandlerSystem, ICloudSynchronizer, IApplicationLifeCycleEvents,
                           IDeviceRegistrator> {
public:
    using SystemBuilder::SystemBuilder;
    CloudSynchronizationHandlerSystem Build() override;
};
