#include "platform/SystemInfo.h"
#include "runtime/VantrelLogger.h"

std::vector<ConsoleCommand> SystemInfoHelper::ConsoleCommands() {
    struct Fact {
        const char *name, *description;
        std::string (ISystemInfo::*get)() const;
    };
    constexpr Fact facts[] = {
        {"Model", "Gets the model of this device.", &ISystemInfo::GetModel},
        {"Device", "Gets the device identifier of this device.", &ISystemInfo::GetDevice},
        {"Store", "Gets the store from where the app was downloaded.", &ISystemInfo::GetStore},
        {"AdvertisingIdType", "Gets the advertising id type for the current platform",
         &ISystemInfo::GetAdvertisingIdType},
        {"Manufacturer", "Gets the device manufacturer.", &ISystemInfo::GetManufacturer},
        {"AdvertisingId", "Gets the advertising id.", &ISystemInfo::GetAdvertisingId},
        {"DeviceId", "Gets the device id.", &ISystemInfo::GetDeviceId},
    };
    std::vector<ConsoleCommand> commands;
    for (const Fact& fact : facts) {
        commands.push_back({"SystemInfoHelper", fact.name, fact.description, [fact](std::span<const std::string>) {
                                VantrelLogger::Debug("SystemInfo", [&] {
                                    return fmt::format("{}={}", fact.name, (SystemInfo().*fact.get)());
                                });
                            }});
    }
    return commands;
}
