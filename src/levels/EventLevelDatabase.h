#pragma once

#include <optional>

#include "levels/LevelDatabase.h"

// What the player has reached on a map beside the main one. Whoever runs that map keeps it in records of its own, and
// hands this to the LevelDatabaseCollection.
class IMapProgress {
public:
    virtual ~IMapProgress() = default;
    virtual int LevelSet(int /*sets*/) const { return 0; }                   // which of the map's sets is played
    virtual std::optional<LevelAccomplishment> Result(int index) const = 0;  // nothing until it was won
    // The id of the tournament or event that the map belongs to now. When it changes, all results on the map begin
    // anew. Empty when there is none.
    static constexpr const char* NO_INSTANCES = "no_instances";  // of maps that never begin anew
    virtual std::string InstanceId() const { return NO_INSTANCES; }
};

// The levels of such a map: one row, or with `hasSets` several, of which each player gets one. Nothing is stored here.
class EventLevelDatabase : public LevelDatabase {
public:
    static void Describe(auto& type) {
        type.template Extends<LevelDatabase>()
            .Field("map", &EventLevelDatabase::map)
            .Field("descriptor", &EventLevelDatabase::descriptor)
            .Field("hasSets", &EventLevelDatabase::hasSets);
    }

    MapIdentifier GetMapAndLevelsIdentifier() const override { return map; }
    std::string GetAnalyticsDescriptor() const override { return descriptor; }
    LevelProxy GetLevel(int index) const override;
    int LevelCount() const;  // of the set that is played
    std::string InstanceId() const;
    std::string GetPersistedKey(const LevelProxy& level) const override;
    std::shared_ptr<ILevelAccomplishment> GetLevelData(bool createIfNotExisting,
                                                       const LevelProxy& level) const override;
    void RemoveLevelData(const LevelProxy&) const override {}
    void Save() const override {}
    void SetProgress(std::weak_ptr<const IMapProgress> newProgress) override { progress = std::move(newProgress); }

private:
    int Set() const;

    MapIdentifier map;
    std::string descriptor;  // in reports
    bool hasSets = false;
    std::weak_ptr<const IMapProgress> progress;
};
