#include "levels/LevelDatabaseCollection.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "analytics/ClientErrorEvent.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "engine/assets/Resources.h"
#include "levels/LevelDatabaseSystemBuilder.h"

LevelDatabaseCollection::LevelDatabaseCollection() : databases(Resources::LoadAll<LevelDatabase>("LevelDatabases/")) {}

namespace {

std::optional<LevelDatabaseCollection> collection;

}  // namespace

LevelDatabaseCollection& LevelDatabaseCollection::Instance() { return collection ? *collection : collection.emplace(); }

void LevelDatabases::Forget() { collection.reset(); }

void LevelDatabaseCollection::Add(std::shared_ptr<LevelDatabase> database) {
    std::erase_if(databases, [&](const auto& other) {
        return other->GetMapAndLevelsIdentifier() == database->GetMapAndLevelsIdentifier();
    });
    databases.push_back(std::move(database));
    changed.Raise();
}

std::shared_ptr<LevelDatabase> LevelDatabaseCollection::GetLevelDatabase(MapIdentifier map) const {
    const auto found =
        std::ranges::find(databases, map, [](const auto& database) { return database->GetMapAndLevelsIdentifier(); });
    if (found == databases.end()) return nullptr;
    (*found)->Initialize(difficultyModifier);
    if (const auto known = progress.find(map.Text()); known != progress.end()) (*found)->SetProgress(known->second);
    return *found;
}

// ---- Newer ones

void LevelDatabaseCollection::SetBundles(std::shared_ptr<IManagedAssetBundleManager> manager,
                                         std::shared_ptr<IAnalytics> listener) {
    const auto before = std::exchange(listened, {});
    bundles = std::move(manager);
    analytics = std::move(listener);
    for (const auto& [map, bundle] : before) {
        // The former bundles are gone, so databases that came from them are read again from elsewhere.
        if (const auto database = GetLevelDatabase(map); bundles && database && !database->AssetBundleURL().empty())
            Reload(map, {});
        RegisterLevelDatabaseListener(map);
    }
}

void LevelDatabaseCollection::RegisterLevelDatabaseListener(const std::string& map) {
    if (listened.contains(map)) return;
    auto& bundle = listened[map];
    if (!bundles) return;
    bundle = bundles->RegisterManagedAssetBundleHandler(
        map, [this, map](IManagedAssetBundle&, IManagedAssetBundle::State state) {
            if (state == IManagedAssetBundle::State::Unloaded) Reload(map, {});
        });
}

void LevelDatabaseCollection::UpdateLevelDatabasesIfAvailable() {
    for (const auto& [map, bundle] : listened) {
        if (!bundle) continue;
        const auto state = bundle->CurrentState();
        if (state == IManagedAssetBundle::State::AwaitingConsumption) {
            bundle->ConsumeChanges();
            if (Reload(map, bundle->Info())) continue;
            Log::Error("the bundle '{}' has no levels for the map {}", bundle->Info().Filename, map);
            if (analytics)
                analytics->LogEvent(ClientErrorEvent::Here(
                    "[LevelDatabaseCollection] Cant find Level database in asset bundle ", map + "leveldatabase"));
            bundle->UnloadBundle();  // otherwise the bundle's other files would replace those of built-in levels
        } else if (const auto database = GetLevelDatabase(map); state == IManagedAssetBundle::State::Unavailable &&
                                                                database && !database->AssetBundleURL().empty()) {
            bundle->ConsumeChanges();
            Reload(map, {});
        }
    }
}

// Reads a map's database again. One without playable levels isn't used.
bool LevelDatabaseCollection::Reload(const std::string& map, AssetBundleInfo source) {
    if (const auto before = GetLevelDatabase(map)) {
        for (const LevelStub& stub : before->LevelStubs()) stub.Unload();
        Resources::Unload(*before);
    }
    const auto database = Resources::Load<LevelDatabase>("LevelDatabases/" + map);
    if (!database || database->NumberOfAvailableLevels() == 0) return false;
    database->SetSource(std::move(source));
    Add(database);
    return true;
}

void LevelDatabaseCollection::UnloadAllLevels() {
    for (const auto& database : databases) {
        for (const LevelStub& stub : database->LevelStubs()) stub.Unload();
    }
}

LevelDatabaseSystem LevelDatabaseSystemBuilder::Build() {
    auto registry = std::make_shared<LevelDifficultyModifiersRegistry>();
    auto& databases = LevelDatabaseCollection::Instance();
    databases.SetDifficultyModifier(registry);
    const auto& [bundles, analytics] = needed;
    databases.SetBundles(bundles, analytics);
    const auto main = databases.GetLevelDatabase("Main");
    if (!main || main->NumberOfAvailableLevels() == 0) Fail("LevelDatabases/Main.xml: it has no level to play");
    return {registry};
}
template BuilderInfo BuilderOf<LevelDatabaseSystemBuilder>();
