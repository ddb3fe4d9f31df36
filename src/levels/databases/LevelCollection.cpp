#include "levels/LevelCollection.h"

#include <algorithm>
#include <set>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/assets/Resources.h"
#include "levels/LevelAsset.h"
#include "runtime/Codecs.h"
#include "runtime/JsonSerializer.h"

void LevelAccomplishment::Describe(Description<LevelAccomplishment>& type) {
    type.Json("stars", &LevelAccomplishment::Stars).Json("points", &LevelAccomplishment::Points);
}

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

// Whether an asset that can't be loaded was meant to be a gate.
bool WasGate(const std::string& path) {
    const auto text = Resources::LoadBytes(path + ".xml");
    return text && text->contains("<GateAsset");
}

// Completes an entry from its asset. False when the asset is missing or can't be played. Such an entry is still
// counted, because the player's results would otherwise move to its neighbours.
bool Complete(LevelStub& stub, int& levels, int& gates, std::string& content) {
    const auto entry = stub.IsLoaded() ? stub.Load() : LoadEntry(stub.assetResourcePath);
    if (!entry) {
        ++(WasGate(stub.assetResourcePath) ? gates : levels);
        return false;
    }
    const auto* level = dynamic_cast<const PuzzleLevel*>(entry.get());
    stub.humanNumber = level ? ++levels : levels;
    content += entry->contentHash + " ";
    if (level) stub.starThresholds = level->starThresholds;
    if (dynamic_cast<const RewardLevelAsset*>(entry.get())) stub.metaClassType = "RewardLevelMetaData";
    if (const auto* gate = dynamic_cast<const GateAsset*>(entry.get())) {
        stub.metaClassType = "GateMetaData";
        stub.metaDataAsJson =
            fmt::format(R"({{"gateIndex":{},"levelCount":{}}})", gates++, gate->NumberOfAvailableLevels());
    }
    if (level) Resources::Unload(*entry);
    return true;
}

}  // namespace

std::string LevelStub::CompleteAll(std::vector<LevelStub>& stubs) {
    for (std::size_t i = 1; i < stubs.size(); ++i) {
        if (stubs[i].world.empty()) stubs[i].world = stubs[i - 1].world;
    }
    int levels = 0, gates = 0;
    std::string content;
    std::erase_if(stubs, [&](LevelStub& stub) { return !Complete(stub, levels, gates, content); });
    for (std::size_t i = 0; i < stubs.size(); ++i) stubs[i].index = static_cast<int>(i);
    return Codecs::CreateMd5(content);
}

void LevelGroupAsset::Describe(Description<LevelGroupAsset>& type) {
    type.Extends<LevelCollectionEntry>().Field("level", &LevelGroupAsset::levelStubs);
}
void LevelGroupAsset::Loaded() { contentHash = LevelStub::CompleteAll(levelStubs); }
