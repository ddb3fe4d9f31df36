#include "cloud/sync/devices/DeviceRegistrator.h"

#include <fmt/format.h>

#include "boot/BuilderOf.h"
#include "cloud/sync/DeviceSynchronizationSystemBuilder.h"
#include "runtime/Codecs.h"

namespace {

// Both modes that a device signs use the same secret. The registration alone is possible before the device is
// registered.
class DeviceAuthenticationProvider final : public IAuthenticationProvider {
public:
    DeviceAuthenticationProvider(AuthenticationMode mode, std::shared_ptr<DeviceStore> device,
                                 std::shared_ptr<ISystemInfo> systemInfo)
        : mode(mode), device(std::move(device)), systemInfo(std::move(systemInfo)) {}
    AuthenticationMode GetAuthorizationMode() const override { return mode; }
    bool IsAvailable() const override {
        return mode == AuthenticationMode::DeviceRegistration || device->HasValidDevice();
    }
    std::string GetSecretPart() const override { return systemInfo->GetDeviceId(); }
    void WasRefused() const override { device->ForgetHash(); }

private:
    AuthenticationMode mode;
    std::shared_ptr<DeviceStore> device;
    std::shared_ptr<ISystemInfo> systemInfo;
};

}  // namespace

std::string BuildDeviceHash(const LocalDeviceInfoDTO& device) {
    constexpr int version = 2;  // another one makes every installation register once more
    return Codecs::ToHex(
        Codecs::Sha1(fmt::format("{}{}{}{}{}{}{}", device.uid, device.type, device.store, device.systemLanguage,
                                 device.pushEnabled ? "True" : "False", device.gameThriveId, version)));
}

LocalDeviceInfoDTO DeviceRegistrator::BuildDeviceInfo() const {
    return {.uid = systemInfo->GetDeviceId(),
            .type = systemInfo->GetDeviceType(),
            .store = systemInfo->GetStore(),
            .systemLanguage = systemInfo->GetSystemLanguage(),
            .pushEnabled = !store->HasValidDevice() || store->GetDevice()->pushEnabled,
            .gameThriveId = pushNotification->GetPlayerId()};
}

Routine DeviceRegistrator::Synchronize(EnumeratorResult<std::optional<DeviceRegistration>> result) {
    const LocalDeviceInfoDTO device = BuildDeviceInfo();
    std::string hash = BuildDeviceHash(device);
    if (store->HasValidDevice() && hash == store->GetDeviceHash()) co_return;

    const auto request = requestFactory->Make(CreateCreateOrUpdateDeviceRequest, {device}, RequestPriority::Default);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    const auto& registered = response.GetResult().device;
    if (response.WasSuccessful() && registered && !registered->id.empty())
        result.value = DeviceRegistration{*registered, std::move(hash)};
}

void DeviceRegistrator::OnNewData(const DeviceRegistration& registration) {
    const auto& [device, hash] = registration;
    store->SetDevice({device.id, device.pushEnabled, device.countryCode}, hash);
}

Routine DeviceRegistrator::CreateOrUpdateDevice() {
    EnumeratorResult<std::optional<DeviceRegistration>> result;
    co_yield Synchronize(result);
    if (result.value) OnNewData(*result.value);
}

DeviceSynchronizationSystem DeviceSynchronizationSystemBuilder::Build() {
    const auto& [requestFactory, pushNotification, authentication, synchronizer, targeting, systemInfo, gate] = needed;
    const auto store = std::make_shared<DeviceStore>();
    const auto registrator = std::make_shared<DeviceRegistrator>(requestFactory, store, systemInfo, pushNotification);
    synchronizer->RegisterCloudSynchronizable(registrator);
    for (const auto mode : {AuthenticationMode::Device, AuthenticationMode::DeviceRegistration})
        authentication->Register(std::make_shared<DeviceAuthenticationProvider>(mode, store, systemInfo));
    targeting->RegisterTargetingParametersProvider([store] {
        JsonTable parameters;
        if (store->HasValidDevice()) parameters["countryCode"] = store->GetDevice()->countryCode;
        return parameters;
    });
    gate->SetDeviceRegistrator(registrator);
    return {store, registrator, store};
}
template BuilderInfo BuilderOf<DeviceSynchronizationSystemBuilder>();
