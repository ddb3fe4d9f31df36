#include "levels/EventLevelDatabase.h"

#include <algorithm>

int EventLevelDatabase::Set() const {
    const auto present = progress.lock();
    const int sets = NumberOfAvailableLevels();
    return present && sets > 0 ? std::clamp(present->LevelSet(sets), 0, sets - 1) : 0;
}

LevelProxy EventLevelDatabase::GetLevel(int index) const {
    if (index < 0) return LevelProxy::Invalid;
    return hasSets ? LevelProxy(map, {Set(), index}) : LevelProxy(map, {index});
}

int EventLevelDatabase::LevelCount() const {
    const auto played = GetLevel(0).LevelCollection();
    return played ? played->NumberOfAvailableLevels() : 0;
}

std::string EventLevelDatabase::GetPersistedKey(const LevelProxy&) const {
    std::string key = "DummyEntry" + descriptor;
    if (!descriptor.empty() && descriptor[0] >= 'a' && descriptor[0] <= 'z') key[10] -= 'a' - 'A';
    return key;
}

std::shared_ptr<ILevelAccomplishment> EventLevelDatabase::GetLevelData(bool createIfNotExisting,
                                                                       const LevelProxy& level) const {
    const auto present = progress.lock();
    const auto result = present ? present->Result(level.Index()) : std::nullopt;
    if (!result && !createIfNotExisting) return nullptr;
    return std::make_shared<LevelAccomplishment>(result.value_or(LevelAccomplishment()));
}

std::string EventLevelDatabase::InstanceId() const {
    const auto known = progress.lock();
    return known ? known->InstanceId() : IMapProgress::NO_INSTANCES;
}
