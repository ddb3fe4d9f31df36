#pragma once

#include <optional>
#include <string>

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
