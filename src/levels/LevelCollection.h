#pragma once

#include <memory>
#include <string>
#include <vector>

#include "levels/LevelCollectionEntry.h"
#include "levels/LevelProxy.h"

// What a collection knows of an entry before it is loaded. Subclasses say more, by the kind of entry.
class LevelMetaData {
public:
    virtual ~LevelMetaData() = default;
    static void Describe(auto&) {}
};

// What is known of a gate between two parts of a map, whose group of levels has to be played to pass it.
class GateMetaData final : public LevelMetaData {
public:
    static void Describe(auto& type) {
        type.template Extends<LevelMetaData>()
            .Json("gateIndex", &GateMetaData::gateIndex)
            .Json("levelCount", &GateMetaData::levelCount);
    }
    int gateIndex = 0, levelCount = 0;  // `gateIndex` counts the gates along the map, from 0
};

// What is known of a reward that lies between the levels.
class RewardLevelMetaData final : public LevelMetaData {
public:
    static void Describe(auto& type) { type.template Extends<LevelMetaData>(); }
};

// One entry of a collection. Its asset is loaded when it is needed.
class LevelStub {
public:
    LevelStub() = default;
    explicit LevelStub(std::shared_ptr<LevelCollectionEntry> asset) : loaded(std::move(asset)) {}
    static void Describe(Description<LevelStub>& type);

    std::shared_ptr<LevelCollectionEntry> Load() const;  // throws when there is none
    bool IsLoaded() const { return loaded != nullptr; }
    void Unload() const;                    // the next Load reads it again
    const LevelMetaData* MetaData() const;  // null when it has none

    // Fills in the members below for a whole collection, and returns a hash of its content. Players see levels numbered
    // from 1 on, and entries that are no levels have the number of the level before them. An entry that can't be played
    // is left out, but the others keep their numbers, because results are stored under these.
    static std::string CompleteAll(std::vector<LevelStub>& stubs);

    std::string assetResourcePath;  // "Levels/Heart"
    std::string metaClassType, metaDataAsJson;
    int humanNumber = -1, index = -1;  // the number that players see; the place in the collection
    std::vector<int> starThresholds{0, 0, 0};
    LevelDifficulty difficulty = LevelDifficulty::Normal;
    std::string world;  // the template of assets/Resources/Worlds behind it, which the entries after it share

private:
    mutable std::shared_ptr<LevelCollectionEntry> loaded;
    mutable std::shared_ptr<LevelMetaData> metaData;
};

class ILevelCollection {
public:
    virtual ~ILevelCollection() = default;
    virtual const std::vector<LevelStub>& LevelStubs() const = 0;
    virtual std::string GetAnalyticsDescriptor() const = 0;
    virtual int GetHumanNumber(const LevelProxy& level) const;  // -1 outside
    int NumberOfAvailableLevels() const { return static_cast<int>(LevelStubs().size()); }
    bool ValidateLevelIndex(int index) const { return index >= 0 && index < NumberOfAvailableLevels(); }
};

// A collection that is itself an entry of another one, such as the levels of a gate.
class LevelGroupAsset : public LevelCollectionEntry, public ILevelCollection {
public:
    static void Describe(Description<LevelGroupAsset>& type);
    const std::vector<LevelStub>& LevelStubs() const override { return levelStubs; }
    void Loaded() override;

    std::vector<LevelStub> levelStubs;
};

// Levels that have to be played to go on along the map.
class GateAsset final : public LevelGroupAsset {
public:
    static void Describe(auto& type) { type.template Extends<LevelGroupAsset>(); }
    std::string GetAnalyticsDescriptor() const override { return "gate"; }
};

// The levels of one treasure hunt, and the chest at their end.
class TreasureHuntCollectionAsset final : public LevelGroupAsset {
public:
    static void Describe(auto& type) { type.template Extends<LevelGroupAsset>(); }
    std::string GetAnalyticsDescriptor() const override { return Name(); }
};

// Levels that are played one after another.
class LevelSequenceAsset final : public LevelGroupAsset {
public:
    static void Describe(auto& type) { type.template Extends<LevelGroupAsset>(); }
    std::string GetAnalyticsDescriptor() const override { return "LevelSequenceAsset"; }
};
