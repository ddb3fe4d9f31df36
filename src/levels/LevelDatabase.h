#pragma once

#include <memory>
#include <string>
#include <vector>

#include "levels/LevelCollection.h"
#include "platform/ConfigProvider.h"
#include "platform/ManagedBundles.h"

class IMapProgress;

// Makes some levels of a map hard.
class ILevelDifficultyModifier {
public:
    virtual ~ILevelDifficultyModifier() = default;
    virtual bool IsLevelHard(const LevelProxy& level) const = 0;
};

struct DifficultyConfig {
    bool ShowLevelDifficulty = false;  // whether players are told of hard levels

    static void Describe(auto& type) {
        type.With(ConfigProvider{"DifficultyConfig"})
            .Json("ShowLevelDifficulty", &DifficultyConfig::ShowLevelDifficulty);
    }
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
    virtual double GetGateProgress(const LevelProxy&) const { return 0; }

    const std::vector<LevelStub>& LevelStubs() const override { return levelStubs; }
    LevelDifficulty GetLevelDifficulty(int index) const;
    void Initialize(std::shared_ptr<ILevelDifficultyModifier> modifier) { difficultyModifier = std::move(modifier); }
    virtual void SetProgress(std::weak_ptr<const IMapProgress>) {}  // does nothing for maps that keep their own results
    void Loaded() override;

    // Gates stand between the levels. A map's dots are counted with them, levels without them.
    int GetGateIndex(int entry) const;                           // -1 for what is no gate
    const LevelStub* GetGateStubFromIndex(int gateIndex) const;  // null when there is none
    int NonGateIndexToDotIndex(int index) const;
    int DotIndexToNonGateIndex(int dot) const;  // on a gate: the level before it

    // The number of the level on the map. In a gate each key adds a tenth.
    double GetLevelProgress(const LevelProxy& level) const;
    int GetRewardAssetIndex(const LevelProxy& level) const;  // the number of rewards before this level

    // Where it came from, for reports.
    std::string AssetBundleFilename() const;  // gives a name for built-in databases, too
    const std::string& AssetBundleFilenameForAnalytics() const { return source.Filename; }
    const std::string& AssetBundleURL() const { return source.Url; }
    int DatabaseRevision() const;  // -1 when the file's name doesn't tell
    const std::string& GetContentHash() const { return contentHash; }
    void SetSource(AssetBundleInfo bundle) { source = std::move(bundle); }

    std::vector<LevelStub> levelStubs;

private:
    std::shared_ptr<ILevelDifficultyModifier> difficultyModifier;
    AssetBundleInfo source;  // empty when it is built in
    std::string contentHash;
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
    double GetGateProgress(const LevelProxy& level) const override;
    void Loaded() override;

    // Where levels are opened week by week: those of the first week, and how far it may go. Left out, all are open.
    int weekOneMaxAvailableHumanLevel = 0, maxSupportedHumanLevel = 0;
};
