#pragma once

#include <string>

#include "analytics/AnalyticsEvent.h"
#include "platform/SystemInfo.h"

// Describes the device, at each start of a session.
struct ClientDeviceEvent {
    std::string model, device, deviceName, deviceType, deviceModel;
    std::string operatingSystem, operatingSystemVersion, operatingSystemEngine;
    std::string manufacturer, timezoneOffset, deviceLanguageCode;
    bool adTrackingEnabled = true;
    double availableInternalStorage = -1, totalInternalStorage = -1, availableExternalStorage = -1,
           totalExternalStorage = -1;
    std::string trackingAuthorizationStatus = "NotSupported", store;

    explicit ClientDeviceEvent(const ISystemInfo& systemInfo);

    static void Describe(Description<ClientDeviceEvent>& type);
};

// The fixed words of that event.
namespace ClientDeviceEventUtils {

std::string GetOperatingSystem(std::string_view operatingSystem, std::string_view deviceModel);
// "de"; English for languages that the reports don't know.
std::string GetDeviceLanguageCode(std::string_view language, std::string_view country);
std::string GetTimezoneOffset(int seconds);  // "+02"

}  // namespace ClientDeviceEventUtils
