#pragma once

#include <memory>
#include <optional>
#include <string>

#include "cloud/client/CloudRequest.h"
#include "cloud/client/DeviceRecords.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/DeviceSynchronization.h"
#include "platform/PushNotification.h"
#include "platform/SystemInfo.h"
#include "runtime/Stored.h"

// Remembers what was registered.
class DeviceStore final : public IDeviceCache, public IDeviceState {
public:
    const std::optional<CloudDevice>& GetDevice() const override { return state->cloudDevice; }
    std::string GetDeviceHash() const { return state->deviceHash.value_or(""); }
    void SetDevice(CloudDevice device, std::string hash) { state.Set({std::move(device), std::move(hash)}); }
    void ForgetHash() { state.Set({state->cloudDevice, {}}); }
    void ResetDevice() override { state.Set({}); }

private:
    struct PersistedState {
        std::optional<CloudDevice> cloudDevice;
        std::optional<std::string> deviceHash;
        static void Describe(auto& type) {
            type.Json("cloudDevice", &PersistedState::cloudDevice).Json("deviceHash", &PersistedState::deviceHash);
        }
    };
    Stored<PersistedState> state{"DeviceSynchronization", "CloudDeviceStorage"};
};

// A text that changes with anything that is said about a device.
std::string BuildDeviceHash(const LocalDeviceInfoDTO& device);

struct DeviceRegistration {
    CloudDeviceDTO device;
    std::string hash;  // of what was sent
};

// Tells the backend about this device whenever there is something new about it.
class DeviceRegistrator final : public CloudSynchronizable<DeviceRegistration>, public IDeviceRegistrator {
public:
    DeviceRegistrator(std::shared_ptr<RequestFactory> requestFactory, std::shared_ptr<DeviceStore> store,
                      std::shared_ptr<ISystemInfo> systemInfo, std::shared_ptr<IPushNotification> pushNotification)
        : requestFactory(std::move(requestFactory)),
          store(std::move(store)),
          systemInfo(std::move(systemInfo)),
          pushNotification(std::move(pushNotification)) {}

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::None; }
    Routine Synchronize(EnumeratorResult<std::optional<DeviceRegistration>> result) override;
    void OnNewData(const DeviceRegistration& registration) override;
    Routine CreateOrUpdateDevice() override;

private:
    LocalDeviceInfoDTO BuildDeviceInfo() const;

    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<DeviceStore> store;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IPushNotification> pushNotification;
};
