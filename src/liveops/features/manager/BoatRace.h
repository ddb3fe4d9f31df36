// The smallest live event that does something, to begin others with: a boat race of some hours, in which each won level
// is a lap. The game doesn't run it; its tests do.
#pragma once

#include <algorithm>

#include "liveops/features/FeatureTypeHandler.h"

// What the backend says of one race.
struct BoatRaceMetaData {
    int prize = 0;
    static void Describe(auto& type) { type.Json("prize", &BoatRaceMetaData::prize); }
};

// What the player has reached in it, and in all races. These two must stand in the TypeRegistry.
struct BoatRaceInstanceData final : FeatureInstanceCustomData {
    int laps = 0;
    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>().Json("laps", &BoatRaceInstanceData::laps);
    }
};
struct BoatRaceTypeData final : FeatureTypeCustomData {
    int mostLaps = 0;
    static void Describe(auto& type) {
        type.template Extends<FeatureTypeCustomData>().Json("most", &BoatRaceTypeData::mostLaps);
    }
};

class BoatRaceHandler : public FeatureTypeHandler<BoatRaceInstanceData, BoatRaceMetaData, BoatRaceTypeData> {
public:
    using FeatureTypeHandler::FeatureTypeHandler;

    std::string_view FeatureType() const override { return "boat-race"; }

    // In its first version the settings called the prize "coins".
    int MetaDataVersion() const override { return 2; }
    std::optional<Json> UpgradeMetaData(const Json& metaData, int fromVersion, int) override {
        if (fromVersion != 1) return std::nullopt;
        return JsonTable{{"prize", metaData["coins"]}};
    }

    // Called while nobody sees what changes: begins a race, and ends one that was missed. Whoever has won a lap gets
    // his prize first, and the race ends with that.
    void FadeToBlack() override {
        const BoatRaceInstanceData* race = GetFeatureInstanceCustomData();
        if (race && race->laps == 0 && ShouldDeactivateFeature()) DeactivateFeature();
        if (CanActivateFeature()) ActivateFeature();
    }

    void LevelWon() {
        BoatRaceInstanceData* race = GetFeatureInstanceCustomData();
        if (!race) return;
        ++race->laps;
        BoatRaceTypeData* all = GetFeatureTypeCustomData();
        all->mostLaps = std::max(all->mostLaps, race->laps);
        Manager().Save();
    }

private:
    // Joins what the same player has reached on two devices.
    void MergeFeatureInstanceStates(BoatRaceInstanceData& merged, const BoatRaceInstanceData& current,
                                    const BoatRaceInstanceData& cloud) override {
        merged.laps = std::max(current.laps, cloud.laps);
    }
    void MergeFeatureTypeState(BoatRaceTypeData& merged, const BoatRaceTypeData& current,
                               const BoatRaceTypeData& cloud) override {
        merged.mostLaps = std::max(current.mostLaps, cloud.mostLaps);
    }
};
