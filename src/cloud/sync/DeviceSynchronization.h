#pragma once

#include <memory>
#include <optional>
#include <string>

#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "platform/PushNotification.h"
#include "platform/SystemInfo.h"

// This device as the backend knows it.
struct CloudDevice {
    std::string cloudId;
    bool pushEnabled = false;
    std::string countryCode;

    static void Describe(auto& type) {
        type.Json("_id", &CloudDevice::cloudId)
            .Json("pushEnabled", &CloudDevice::pushEnabled)
            .Json("countryCode", &CloudDevice::countryCode);
    }
};

class IDeviceCache {
public:
    virtual ~IDeviceCache() = default;
    virtual const std::optional<CloudDevice>& GetDevice() const = 0;  // nothing until it was registered
    bool HasValidDevice() const { return GetDevice().has_value(); }
};
class IDeviceState {
public:
    virtual ~IDeviceState() = default;
    virtual void ResetDevice() = 0;  // it will be registered anew
};

struct DeviceSynchronizationSystem {
    std::shared_ptr<IDeviceCache> deviceCache;
    std::shared_ptr<IDeviceRegistrator> deviceRegistrator;
    std::shared_ptr<IDeviceState> deviceState;
};
class DeviceSynchronizationSystemBuilder final
    : public SystemBuilder<DeviceSynchronizationSystem, RequestFactory, IPushNotification,
                           IAuthenticationProviderRepository, ICloudSynchronizer, TargetingParametersHandler,
                           ISystemInfo, IDeviceRegistratorPropertyInjector> {
public:
    using SystemBuilder::SystemBuilder;
    DeviceSynchronizationSystem Build() override;
};
