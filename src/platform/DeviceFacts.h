#pragma once

#include <filesystem>
#include <string>

// What the device and the installed game are. Read once when the program starts; tests make their own.
struct DeviceFacts {
    std::string manufacturer, model, device;
    std::string deviceId;  // made up at the first start, and kept with the player's data
    std::string operatingSystem;
    std::string locale, countryCode;  // "pt_BR" and "BR"; empty when the system doesn't tell

    std::string packageName = "com.vantrelgames.dabbleroo";
    std::string versionName = "0.0.0";  // boot takes both from the build constants
    int versionCode = 0;

    std::filesystem::path dataFolder;  // where the player's data is kept

    // No advertising service exists here, so there is no id to track. Nor has a social network brought the player.
    std::string advertisingId, advertisingIdType, appSetId, androidId, socialAttributionId;
    bool isAdTrackingEnabled = true;

    // Reads the facts of this device. Its id lies in the folder of the player's data.
    static DeviceFacts Read(const std::filesystem::path& dataFolder);
};
