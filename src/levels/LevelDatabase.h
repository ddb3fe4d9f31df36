#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "levels/LevelProxy.h"

// What a collection knows of an entry before it is loaded. Subclasses say more, by the kind of entry.
class LevelMetaData {
public:
    virtual ~LevelMetaData() = default;
    static void Describe(auto&) {}
};

// Of a gate between two parts of a map, whose group of levels has to be played to pass it.
class GateMetaData final : public LevelMetaData {
public:
    static void Describe(auto& type) {
        type.template Extends<LevelMetaData>()
            .Json("gateIndex", &GateMetaData::gateIndex)
            .Json("levelCount", &GateMetaData::levelCount);
    }
    int gateIndex = 0, levelCount = 0;  // gates are counted along the map, from 0
};

// Of a reward that lies between the levels.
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

    std::shared_ptr<LevelCollectionEntry> Load() const;  // an error when there is none
    bool IsLoaded() const { return loaded != nullptr; }
    void Unload() const;                    // it is loaded again when somebody needs it
    const LevelMetaData* MetaData() const;  // null when it has none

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

// Levels that are played one after another.
class LevelSequenceAsset final : public LevelGroupAsset {
public:
    static void Describe(auto& type) { type.template Extends<LevelGroupAsset>(); }
    std::string GetAnalyticsDescriptor() const override { return "LevelSequenceAsset"; }
};

// Makes some levels of a map hard.
class ILevelDifficultyModifier {
public:
    virtual ~ILevelDifficultyModifier() = default;
    virtual bool IsLevelHard(const LevelProxy& level) const = 0;
};

// Whoever makes levels hard for a while says so here. One is enough.
class LevelDifficultyModifiersRegistry final : public ILevelDifficultyModifier {
public:
    void Register(std::shared_ptr<ILevelDifficultyModifier> modifier);
    bool IsLevelHard(const LevelProxy& level) const override;

private:
    std::vector<std::shared_ptr<ILevelDifficultyModifier>> difficultyModifiers;
};

// All levels of one map, in order, and where the player's results in them are kept. Written as a list of files; the
// rest is taken from these.
class LevelDatabase : public Asset, public ILevelCollection {
public:
    static void Describe(Description<LevelDatabase>& type);

    virtual MapIdentifier GetMapAndLevelsIdentifier() const = 0;
    virtual LevelProxy GetLevel(int index) const = 0;
    virtual std::string GetPersistedKey(const LevelProxy& level) const = 0;
    virtual std::shared_ptr<ILevelAccomplishment> GetLevelData(bool createIfNotExisting,
                                                               const LevelProxy& level) const = 0;
    virtual void RemoveLevelData(const LevelProxy& level) const = 0;
    virtual void Save() const = 0;

    const std::vector<LevelStub>& LevelStubs() const override { return levelStubs; }
    LevelDifficulty GetLevelDifficulty(int index) const;
    void Initialize(std::shared_ptr<ILevelDifficultyModifier> modifier) { difficultyModifier = std::move(modifier); }
    void Loaded() override;

    // Gates stand between the levels. A map's dots are counted with them, levels without them.
    int GetGateIndex(int entry) const;                           // -1 for what is no gate
    const LevelStub* GetGateStubFromIndex(int gateIndex) const;  // null when there is none
    int NonGateIndexToDotIndex(int index) const;
    int DotIndexToNonGateIndex(int dot) const;  // on a gate: the level before it

    std::vector<LevelStub> levelStubs;

private:
    std::shared_ptr<ILevelDifficultyModifier> difficultyModifier;
};

class MainLevelDatabase final : public LevelDatabase {
public:
    static void Describe(auto& type) {
        type.template Extends<LevelDatabase>()
            .Field("weekOneMaxAvailableHumanLevel", &MainLevelDatabase::weekOneMaxAvailableHumanLevel)
            .Field("maxSupportedHumanLevel", &MainLevelDatabase::maxSupportedHumanLevel);
    }

    MapIdentifier GetMapAndLevelsIdentifier() const override { return "Main"; }
    std::string GetAnalyticsDescriptor() const override { return "main"; }
    LevelProxy GetLevel(int index) const override;
    std::string GetPersistedKey(const LevelProxy& level) const override;
    std::shared_ptr<ILevelAccomplishment> GetLevelData(bool createIfNotExisting,
                                                       const LevelProxy& level) const override;
    void RemoveLevelData(const LevelProxy& level) const override;
    void Save() const override;

    int weekOneMaxAvailableHumanLevel = 0, maxSupportedHumanLevel = 0;
};

// Finds the database of a map.
class LevelDatabaseCollection {
public:
    LevelDatabaseCollection();  // reads all that are built in

    static LevelDatabaseCollection& Instance();

    std::shared_ptr<LevelDatabase> GetLevelDatabase(MapIdentifier map) const;  // null when there is none
    void Add(std::shared_ptr<LevelDatabase> database);                         // in place of the one for the same map
    void SetDifficultyModifier(std::shared_ptr<ILevelDifficultyModifier> modifier) {
        difficultyModifier = std::move(modifier);
    }

private:
    std::vector<std::shared_ptr<LevelDatabase>> databases;
    std::shared_ptr<ILevelDifficultyModifier> difficultyModifier;
};
