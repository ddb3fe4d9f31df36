// Facts about the device and the installed game, in two forms: ISystemInfo for modules that are handed their services,
// and SystemInfoHelper for code that runs before or beside them.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "boot/RuntimeConsole.h"
#include "platform/DeviceFacts.h"
#include "platform/VersionName.h"

enum class Environment : int { Development, Production, Unknown };
enum class PackageType : int { Local, Inhouse, Store, Unknown };

class ISystemInfo {
public:
    virtual ~ISystemInfo() = default;
    virtual const DeviceFacts& Facts() const = 0;

    std::string GetDevice() const { return Facts().device; }
    std::string GetModel() const { return Facts().model; }
    std::string GetManufacturer() const { return Facts().manufacturer; }
    std::string GetDeviceId() const { return Facts().deviceId; }
    // The type of this device in requests to servers. All devices that aren't Fire tablets count as the other type.
    std::string GetDeviceType() const { return IsKindleFire() ? "FireOS" : "Android"; }
    VersionName GetOperatingSystemVersion() const;  // 0.0.1 when the system doesn't tell
    std::string GetCurrentLocale() const { return Facts().locale; }
    std::string GetLocaleCountryCode() const { return Facts().countryCode; }
    std::string GetSystemLanguage() const;  // in English: "German", "ChineseSimplified", "Unknown"
    bool IsKindleFire() const;
    bool IsHuawei() const;
    bool IsTablet() const;

    std::string GetPackageName() const { return Facts().packageName; }
    std::string GetVersionName() const { return Facts().versionName; }
    std::string GetVersionCode() const { return std::to_string(Facts().versionCode); }
    std::string GetStore() const { return "google"; }
    Environment GetEnvironment() const { return Environment::Production; }
    PackageType GetPackageType() const { return PackageType::Store; }

    std::string GetAdvertisingId() const { return Facts().advertisingId; }
    std::string GetAdvertisingIdType() const { return Facts().advertisingIdType; }
    std::string GetSocialAttributionId() const { return Facts().socialAttributionId; }
    std::string GetAppSetId() const { return Facts().appSetId; }
    std::string GetAndroidId() const { return Facts().androidId; }
    bool GetAdTrackingEnabled() const { return Facts().isAdTrackingEnabled; }
};

class SystemInfo final : public ISystemInfo {
public:
    const DeviceFacts& Facts() const override;
};

namespace SystemInfoHelper {

const DeviceFacts& Facts();
void SetFacts(DeviceFacts facts);

inline std::string DeviceID() { return Facts().deviceId; }
inline std::string Manufacturer() { return Facts().manufacturer; }
inline std::string Model() { return Facts().model; }
inline std::string Device() { return Facts().device; }
inline std::string DeviceType() { return SystemInfo().GetDeviceType(); }
inline std::string BundleIdentifier() { return Facts().packageName; }
inline std::string BundleVersion() { return std::to_string(Facts().versionCode); }
inline std::string BundleShortVersion() { return Facts().versionName; }
inline std::string AdvertisingId() { return Facts().advertisingId; }
inline bool AdTrackingEnabled() { return Facts().isAdTrackingEnabled; }
inline std::string GetCurrentLocale() { return Facts().locale; }
inline std::string GetLocaleCountryCode() { return Facts().countryCode; }
inline std::string GetStore() { return "google"; }
inline bool IsTablet() { return SystemInfo().IsTablet(); }

// Parts of a version text, counted from its last dot: the minor one of "1.2" is 1. Stored versions are compared this
// way.
int ParseMajorVersion(std::string_view version);
int ParseMinorVersion(std::string_view version);
int ParsePatchVersion(std::string_view version);
// Whether this part of the version is the same as in the running game.
bool IsMinorVersionMatch(std::string_view version);
bool IsPatchVersionMatch(std::string_view version);

std::vector<ConsoleCommand> ConsoleCommands();  // each tells the log one fact

}  // namespace SystemInfoHelper

// The space of the disk that holds the player's data, in bytes; -1 when that is unknown.
struct StorageSize {
    std::int64_t available = -1, total = -1;
};
StorageSize GetInternalStorageSize(const std::filesystem::path& dataFolder);

// The diagonal of the window's screen.
float GetScreenInches();
