#pragma once

#include "platform/ConfigProvider.h"
#include "runtime/SingletonAsset.h"

// The main levels from which on the game goes faster, and how new players get their gifts.
struct ExperienceConfig {
    int MediumSpeedAtLevel = 15, HighSpeedAtLevel = 100;  // by index
    bool FixedFirstFreebies = false;  // the first gifts come in the order of their list, so that players know them all
    static void Describe(auto& type) {
        type.With(ConfigProvider{"ExperienceConfig"})
            .Json("MediumSpeedAtLevel", &ExperienceConfig::MediumSpeedAtLevel)
            .Json("HighSpeedAtLevel", &ExperienceConfig::HighSpeedAtLevel)
            .Json("FixedFirstFreebies", &ExperienceConfig::FixedFirstFreebies);
    }
};

// The pace for players who have come far enough to know what they see.
class ExperienceSettings final : public SingletonAsset<ExperienceSettings> {
public:
    static constexpr std::string_view resourcePath = "ExperienceSettings";
    struct Entry {
        static void Describe(auto& type) { type.Field("kittenFlyToHudDuration", &Entry::kittenFlyToHudDuration); }
        float kittenFlyToHudDuration = 1;  // seconds until a freed cat counts
    };
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("slow", &ExperienceSettings::slow)
            .Field("medium", &ExperienceSettings::medium)
            .Field("fast", &ExperienceSettings::fast);
    }

    const Entry& GetActive(const ExperienceConfig& config, int farthestLevelIndex) const {
        return farthestLevelIndex > config.HighSpeedAtLevel     ? fast
               : farthestLevelIndex > config.MediumSpeedAtLevel ? medium
                                                                : slow;
    }

    Entry slow, medium, fast;
};
