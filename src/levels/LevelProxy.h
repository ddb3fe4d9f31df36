#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Description.h"
#include "base/Name.h"

class ILevelCollection;
class LevelCollectionEntry;
class LevelDatabase;
class LevelStub;

// A map of the game, by name: "Main", "Daily", "Tournament", ...
using MapIdentifier = Name;

enum class LevelDifficulty : int { Unspecified = 0, Normal = 1, Hard = 2 };

// What a player has reached in a level.
class ILevelAccomplishment {
public:
    virtual ~ILevelAccomplishment() = default;
    int Stars = 0, Points = 0;
};

class LevelAccomplishment final : public ILevelAccomplishment {
public:
    static void Describe(Description<LevelAccomplishment>& type);
};

// Names one level of one map: a path of indices, from the map's database through the groups that lie in it. It is a
// small value that holds nothing: whatever it tells is looked up when it is asked, in the database that is there then.
class LevelProxy {
public:
    static constexpr int INVALID_INDEX = -1;
    static const LevelProxy Invalid;

    LevelProxy(MapIdentifier map, std::vector<int> indexPath) : map(map), path(std::move(indexPath)) {}
    LevelProxy CreateChildProxy(int childIndex) const;
    LevelProxy CreateParentProxy() const;
    LevelProxy PreviousLevel() const { return Neighbour(-1); }
    LevelProxy NextLevel() const { return Neighbour(1); }

    MapIdentifier GetMapIdentifier() const { return map; }
    int Index() const { return path.empty() ? INVALID_INDEX : path.back(); }
    const std::vector<int>& IndexPath() const { return path; }

    // The database that the path begins in, and the collection that the level lies in. Null when the path leads
    // nowhere.
    std::shared_ptr<LevelDatabase> RootDatabase() const;
    std::shared_ptr<ILevelCollection> LevelCollection() const;
    bool IsValid() const;
    const LevelStub& Stub() const;
    std::shared_ptr<LevelCollectionEntry> GetLevelAsset() const;  // an error when it isn't valid

    int HumanNumber() const;
    std::string DisplayName() const { return std::to_string(HumanNumber()); }
    std::string Goal(const char* usual) const;  // in the player's language; a level may have one of its own
    std::string LevelAssetName() const;
    LevelDifficulty GetLevelDifficulty() const;
    std::string World() const;  // behind it, or behind the group that it lies in; empty when none is named
    std::vector<int> StarThresholds() const;
    int NumberOfStarsFromPoints(int points) const;

    // The player's result, stored with the map.
    std::shared_ptr<ILevelAccomplishment> GetLevelData(bool createIfNotExisting) const;
    int Points() const;
    int Stars() const;
    bool IsCompleted() const { return Points() > 0; }
    bool IsUnlocked() const { return Index() == 0 || PreviousLevel().Points() > 0; }
    // Stores the new result if it is better than the old one, or in any case when `forceOverWriteResult` is set.
    void SaveSessionAccomplishment(int newPoints, bool forceOverWriteResult = false) const;

    // Where it lies, for reports: "main,gate".
    std::vector<std::string> AnalyticsDescriptors() const;
    std::string LevelCollectionPath() const;

    // Two levels are equal when their map and the last index of their paths are equal.
    bool operator==(const LevelProxy& other) const { return map == other.map && Index() == other.Index(); }

private:
    LevelProxy Neighbour(int step) const;
    // The collections along the path; none when it is broken.
    std::vector<std::shared_ptr<ILevelCollection>> Collections() const;

    MapIdentifier map;
    std::vector<int> path;
};
