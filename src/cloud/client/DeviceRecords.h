// What is told to the backend, and heard from it, about this device.
#pragma once

#include <optional>
#include <string>

#include "cloud/client/Endpoint.h"
#include "runtime/JsonSerializer.h"

struct LocalDeviceInfoDTO {
    std::string uid, type, store;
    std::string systemLanguage;  // its English name
    bool pushEnabled = false;
    std::string gameThriveId;  // by which push messages find this installation

    static void Describe(auto& type) {
        type.Json("uid", &LocalDeviceInfoDTO::uid)
            .Json("type", &LocalDeviceInfoDTO::type)
            .Json("store", &LocalDeviceInfoDTO::store)
            .Json("systemLanguage", &LocalDeviceInfoDTO::systemLanguage)
            .Json("pushEnabled", &LocalDeviceInfoDTO::pushEnabled)
            .Json("gameThriveId", &LocalDeviceInfoDTO::gameThriveId);
    }
};

struct CreateOrUpdateDeviceParameters {
    LocalDeviceInfoDTO device;
    static void Describe(auto& type) { type.Json("device", &CreateOrUpdateDeviceParameters::device); }
};

struct CloudDeviceDTO {
    std::string id, installId;
    bool pushEnabled = false;
    std::string countryCode;

    static void Describe(auto& type) {
        type.Json("_id", &CloudDeviceDTO::id)
            .Json("installId", &CloudDeviceDTO::installId)
            .Json("pushEnabled", &CloudDeviceDTO::pushEnabled)
            .Json("countryCode", &CloudDeviceDTO::countryCode);
    }
};

struct CreateOrUpdateDeviceResult {
    std::optional<CloudDeviceDTO> device;
    static void Describe(auto& type) { type.Json("device", &CreateOrUpdateDeviceResult::device); }
};

inline constexpr Endpoint<CreateOrUpdateDeviceParameters, CreateOrUpdateDeviceResult> CreateCreateOrUpdateDeviceRequest{
    .path = "/devices/v1/create-or-update",
    .signer = AuthenticationMode::DeviceRegistration,
    .subject = RequestSubject::Anybody};
