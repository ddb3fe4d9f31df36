// How much this device can do, so that views can leave out what would be slow.
#pragma once

#include <string>
#include <vector>

#include "base/Event.h"
#include "platform/ConfigProvider.h"

struct Tier {
    enum class TierType : int { None = 0, Low = 1, Normal = 2, High = 3 };
    enum class DeviceToTierMappingInfo : int {
        PassmarkMapping = 0,
        FallbackMapping = 1,
        UserMapping = 2,
        NoMapping = 3
    };

    TierType CurrentTier = TierType::High;  // unless somebody knows better: a desktop has no model that could be listed
    DeviceToTierMappingInfo MappingInfo = DeviceToTierMappingInfo::NoMapping;
    int Passmark = -1;
    std::string DatabaseName = "None";
    int LowerThreshold = 0, UpperThreshold = 0;
};

// Lists of models with their scores, the first that knows a model counts.
struct PassmarkDatabaseConfiguration {
    std::string File;
    int ThresholdLowToNormal = 5500, ThresholdNormalToHigh = 9000;
    static void Describe(auto& type) {
        type.Json("file", &PassmarkDatabaseConfiguration::File)
            .Json("thresholdLowToNormal", &PassmarkDatabaseConfiguration::ThresholdLowToNormal)
            .Json("thresholdNormalToHigh", &PassmarkDatabaseConfiguration::ThresholdNormalToHigh);
    }
};
struct TieredPerformanceConfig {
    std::vector<PassmarkDatabaseConfiguration> Android;
    static void Describe(auto& type) {
        type.With(ConfigProvider{"tieredPerformanceConfig"})
            .Json("passmarkDatabaseConfigurationAndroid", &TieredPerformanceConfig::Android);
    }
};

class IDeviceTier {
public:
    virtual ~IDeviceTier() = default;
    Event<const Tier&> TierChanged;
    virtual const Tier& GetTier() = 0;  // found out at the first call
    // Sets the tier by hand. It counts from the next start on, so the game quits.
    virtual void SetTierAndQuit(Tier::TierType tier) = 0;
    void UseDefaultTierAndQuit() { SetTierAndQuit(Tier::TierType::None); }
};
