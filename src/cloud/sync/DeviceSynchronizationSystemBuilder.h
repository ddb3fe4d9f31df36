#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/RequestAuthentication.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/DeviceSynchronization.h"
#include "platform/PushNotification.h"
#include "platform/SystemInfo.h"

struct DeviceSynchronizationSystem {
    std::shared_ptr<IDeviceCache> deviceCache;
    std::shared_ptr<IDeviceRegistrator> deviceRegistrator;
    std::shared_ptr<IDeviceState> deviceState;
};
struct DeviceSynchronizationSystemBuilder final
    : SystemBuilder<DeviceSynchronizationSystem, RequestFactory, IPushNotification, IAuthenticationProviderRepository,
                    ICloudSynchronizer, TargetingParametersHandler, ISystemInfo, IDeviceRegistratorPropertyInjector> {
    DeviceSynchronizationSystem Build();
};
