#pragma once

#include <concepts>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "base/Event.h"
#include "levels/LevelDatabase.h"
#include "platform/ManagedBundles.h"

// Finds the database of a map: the one that was built in, or a newer one that was downloaded.
class LevelDatabaseCollection {
public:
    LevelDatabaseCollection();  // reads all that are built in

    static LevelDatabaseCollection& Instance();

    Event<> changed;  // another database has taken its place

    std::shared_ptr<LevelDatabase> GetLevelDatabase(MapIdentifier map) const;  // null when there is none
    template <std::derived_from<LevelDatabase> T>
    std::shared_ptr<T> GetLevelDatabase(MapIdentifier map) const {  // null also for one of another kind
        return std::dynamic_pointer_cast<T>(GetLevelDatabase(map));
    }
    void Add(std::shared_ptr<LevelDatabase> database);  // in place of the one for the same map
    void SetDifficultyModifier(std::shared_ptr<ILevelDifficultyModifier> modifier) {
        difficultyModifier = std::move(modifier);
    }
    // Sets who keeps the results of a map. Newer databases of the same map use it, too.
    void SetProgress(MapIdentifier map, std::weak_ptr<const IMapProgress> mapProgress) {
        progress[map.Text()] = std::move(mapProgress);
    }

    // Looks for newer databases in these bundles. Those of a map are looked for once somebody has asked for the map,
    // and are used from the next time that a map is shown, so that no level changes while it is played. Without bundles
    // nothing ever arrives.
    void SetBundles(std::shared_ptr<IManagedAssetBundleManager> manager, std::shared_ptr<IAnalytics> listener = {});
    void RegisterLevelDatabaseListener(const std::string& map);
    void UpdateLevelDatabasesIfAvailable();
    void UnloadAllLevels();  // they are loaded again when they are played

private:
    bool Reload(const std::string& map, AssetBundleInfo source);

    std::vector<std::shared_ptr<LevelDatabase>> databases;
    std::shared_ptr<ILevelDifficultyModifier> difficultyModifier;
    std::map<std::string, std::weak_ptr<const IMapProgress>> progress;  // by map
    std::shared_ptr<IManagedAssetBundleManager> bundles;
    std::shared_ptr<IAnalytics> analytics;
    std::map<std::string, std::shared_ptr<IManagedAssetBundle>> listened;  // by map
};

namespace LevelDatabases {

// Forgets the databases, so that the next caller reads them anew.
void Forget();

}  // namespace LevelDatabases

// For services that are made once, and want the database that is there when they ask.
class ILevelDatabaseGetter {
public:
    virtual ~ILevelDatabaseGetter() = default;
    virtual std::shared_ptr<LevelDatabase> Get() const = 0;
};
class LevelDatabaseGetter final : public ILevelDatabaseGetter {
public:
    explicit LevelDatabaseGetter(MapIdentifier map) : map(map) {}
    std::shared_ptr<LevelDatabase> Get() const override {
        return LevelDatabaseCollection::Instance().GetLevelDatabase(map);
    }

private:
    MapIdentifier map;
};
