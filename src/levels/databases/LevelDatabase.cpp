#include "levels/LevelDatabase.h"

#include <algorithm>
#include <set>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/assets/Resources.h"
#include "levels/databases/MainResults.h"
#include "runtime/JsonSerializer.h"

void LevelAccomplishment::Describe(Description<LevelAccomplishment>& type) {
    type.Json("stars", &LevelAccomplishment::Stars).Json("points", &LevelAccomplishment::Points);
}

// ---- Entries

void LevelStub::Describe(Description<LevelStub>& type) {
    type.Field("asset", &LevelStub::assetResourcePath)
        .Field("metaClassType", &LevelStub::metaClassType)
        .Field("metaDataAsJson", &LevelStub::metaDataAsJson)
        .Field("difficulty", &LevelStub::difficulty)
        .Field("world", &LevelStub::world);
}

std::shared_ptr<LevelCollectionEntry> LevelStub::Load() const {
    if (!loaded) loaded = Resources::Load<LevelCollectionEntry>(assetResourcePath);
    if (!loaded) Fail("the level '{}' cannot be loaded", assetResourcePath);
    return loaded;
}

void LevelStub::Unload() const {
    if (!loaded || assetResourcePath.empty()) return;
    Resources::Unload(*loaded);
    loaded.reset();
}

const LevelMetaData* LevelStub::MetaData() const {
    if (metaData || metaClassType.empty()) return metaData.get();
    const TypeInfo* type = TypeRegistry::Find(metaClassType);
    if (!type || !type->Is(TypeOf<LevelMetaData>()) || !type->make) return nullptr;
    void* made = type->make();
    metaData.reset(static_cast<LevelMetaData*>(type->Cast(made, TypeOf<LevelMetaData>())));
    const Json json = Json::Parse(metaDataAsJson);
    type->ForEach(&TypeInfo::json, made, [&](const Member& member, void* part) {
        if (const Json& value = json[member.name]; !value.IsNull())
            JsonSerializer::FromJson(*member.type, member.In(part), value, member.name);
    });
    return metaData.get();
}

int ILevelCollection::GetHumanNumber(const LevelProxy& level) const {
    return ValidateLevelIndex(level.Index()) ? LevelStubs()[static_cast<std::size_t>(level.Index())].humanNumber : -1;
}

namespace {

std::shared_ptr<LevelCollectionEntry> LoadEntry(const std::string& path) {
    static std::set<std::string> beingLoaded;
    if (!beingLoaded.insert(path).second) {
        Log::Error("{}.xml: this group lists itself", path);
        return nullptr;
    }
    auto entry = Resources::Load<LevelCollectionEntry>(path);
    beingLoaded.erase(path);
    if (!entry && !Resources::LoadBytes(path + ".xml"))
        Log::Error("{}.xml: a map lists this level, but it isn't there", path);
    return entry;
}

// What the entry's asset says of it. False when there is none that can be played.
bool Complete(LevelStub& stub, int& levels, int& gates) {
    const auto entry = stub.IsLoaded() ? stub.Load() : LoadEntry(stub.assetResourcePath);
    const auto* group = dynamic_cast<const LevelGroupAsset*>(entry.get());
    if (const auto* gate = dynamic_cast<const GateAsset*>(group)) {
        stub.metaClassType = "GateMetaData";
        stub.metaDataAsJson =
            fmt::format(R"({{"gateIndex":{},"levelCount":{}}})", gates++, gate->NumberOfAvailableLevels());
    }
    if (const auto* level = dynamic_cast<const PuzzleLevel*>(entry.get())) stub.starThresholds = level->starThresholds;
    stub.humanNumber = group ? levels : ++levels;
    if (entry && !group) Resources::Unload(*entry);
    return entry != nullptr;
}

// Players see levels numbered from 1 on; a group has the number of the level before it. An entry that can't be played
// is left out, and the others keep their numbers, since results are stored under these.
void CompleteStubs(std::vector<LevelStub>& stubs) {
    for (std::size_t i = 1; i < stubs.size(); ++i) {
        if (stubs[i].world.empty()) stubs[i].world = stubs[i - 1].world;
    }
    int levels = 0, gates = 0;
    std::erase_if(stubs, [&](LevelStub& stub) { return !Complete(stub, levels, gates); });
    for (std::size_t i = 0; i < stubs.size(); ++i) stubs[i].index = static_cast<int>(i);
}

}  // namespace

void LevelGroupAsset::Describe(Description<LevelGroupAsset>& type) {
    type.Extends<LevelCollectionEntry>().Field("level", &LevelGroupAsset::levelStubs);
}
void LevelGroupAsset::Loaded() { CompleteStubs(levelStubs); }

// ---- Databases

void LevelDatabase::Describe(Description<LevelDatabase>& type) {
    type.Extends<Asset>().Field("level", &LevelDatabase::levelStubs);
}
void LevelDatabase::Loaded() { CompleteStubs(levelStubs); }

LevelDifficulty LevelDatabase::GetLevelDifficulty(int index) const {
    if (!ValidateLevelIndex(index)) return LevelDifficulty::Normal;
    if (GetGateIndex(index) >= 0) return LevelDifficulty::Normal;
    return difficultyModifier && difficultyModifier->IsLevelHard(GetLevel(index))
               ? LevelDifficulty::Hard
               : levelStubs[static_cast<std::size_t>(index)].difficulty;
}

int LevelDatabase::GetGateIndex(int entry) const {
    const auto* gate = ValidateLevelIndex(entry)
                           ? dynamic_cast<const GateMetaData*>(levelStubs[static_cast<std::size_t>(entry)].MetaData())
                           : nullptr;
    return gate ? gate->gateIndex : -1;
}

const LevelStub* LevelDatabase::GetGateStubFromIndex(int gateIndex) const {
    for (int entry = 0; entry < NumberOfAvailableLevels(); ++entry) {
        if (gateIndex >= 0 && GetGateIndex(entry) == gateIndex) return &levelStubs[static_cast<std::size_t>(entry)];
    }
    return nullptr;
}

int LevelDatabase::NonGateIndexToDotIndex(int index) const {
    int dot = index;
    for (int entry = 0; entry <= dot && entry < NumberOfAvailableLevels(); ++entry) dot += GetGateIndex(entry) >= 0;
    return dot;
}

int LevelDatabase::DotIndexToNonGateIndex(int dot) const {
    int index = dot;
    for (int entry = 0; entry <= dot; ++entry) index -= GetGateIndex(entry) >= 0;
    return index;
}

void LevelDifficultyModifiersRegistry::Register(std::shared_ptr<ILevelDifficultyModifier> modifier) {
    if (std::ranges::find(difficultyModifiers, modifier) == difficultyModifiers.end())
        difficultyModifiers.push_back(std::move(modifier));
}
bool LevelDifficultyModifiersRegistry::IsLevelHard(const LevelProxy& level) const {
    return std::ranges::any_of(difficultyModifiers, [&](const auto& modifier) { return modifier->IsLevelHard(level); });
}

LevelProxy MainLevelDatabase::GetLevel(int index) const {
    return index < 0 ? LevelProxy::Invalid : LevelProxy(GetMapAndLevelsIdentifier(), {index});
}

std::string MainLevelDatabase::GetPersistedKey(const LevelProxy& level) const { return MainResults::KeyOf(level); }
std::shared_ptr<ILevelAccomplishment> MainLevelDatabase::GetLevelData(bool createIfNotExisting,
                                                                      const LevelProxy& level) const {
    return MainResults::Instance().Get(MainResults::KeyOf(level), createIfNotExisting);
}
void MainLevelDatabase::RemoveLevelData(const LevelProxy& level) const {
    MainResults::Instance().Remove(MainResults::KeyOf(level));
}
void MainLevelDatabase::Save() const { MainResults::Instance().Save(); }

LevelDatabaseCollection::LevelDatabaseCollection() : databases(Resources::LoadAll<LevelDatabase>("LevelDatabases/")) {}

LevelDatabaseCollection& LevelDatabaseCollection::Instance() {
    static LevelDatabaseCollection collection;
    return collection;
}

void LevelDatabaseCollection::Add(std::shared_ptr<LevelDatabase> database) {
    std::erase_if(databases, [&](const auto& other) {
        return other->GetMapAndLevelsIdentifier() == database->GetMapAndLevelsIdentifier();
    });
    databases.push_back(std::move(database));
}

std::shared_ptr<LevelDatabase> LevelDatabaseCollection::GetLevelDatabase(MapIdentifier map) const {
    const auto found =
        std::ranges::find(databases, map, [](const auto& database) { return database->GetMapAndLevelsIdentifier(); });
    if (found == databases.end()) return nullptr;
    (*found)->Initialize(difficultyModifier);
    return *found;
}
