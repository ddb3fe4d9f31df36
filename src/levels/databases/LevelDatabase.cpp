#include "levels/LevelDatabase.h"

#include <algorithm>
#include <charconv>

#include "base/Text.h"
#include "levels/MainProgressionManager.h"
#include "levels/progress/PersistedLevelKeys.h"
#include "platform/SystemInfo.h"

void LevelDatabase::Describe(Description<LevelDatabase>& type) {
    type.Extends<Asset>().Field("level", &LevelDatabase::levelStubs);
}
void LevelDatabase::Loaded() { contentHash = LevelStub::CompleteAll(levelStubs); }

LevelDifficulty LevelDatabase::GetLevelDifficulty(int index) const {
    if (!ValidateLevelIndex(index) || GetGateIndex(index) >= 0) return LevelDifficulty::Normal;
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

double LevelDatabase::GetLevelProgress(const LevelProxy& level) const {
    const auto& path = level.IndexPath();
    const bool isHere = !path.empty() && ValidateLevelIndex(path[0]);
    return (isHere ? levelStubs[static_cast<std::size_t>(path[0])].humanNumber : -1) + GetGateProgress(level);
}

int LevelDatabase::GetRewardAssetIndex(const LevelProxy& level) const {
    int rewards = 0;
    const auto collection = level.LevelCollection();
    if (!collection) return 0;
    for (const LevelStub& stub : collection->LevelStubs()) {
        if (stub.metaClassType != "RewardLevelMetaData") continue;
        if (stub.index == level.Index()) break;
        ++rewards;
    }
    return rewards;
}

// ---- Its source

std::string LevelDatabase::AssetBundleFilename() const {
    return source.Filename.empty()
               ? fmt::format("LevelDatabase-android-{}.assetbundle", SystemInfoHelper::BundleVersion())
               : source.Filename;
}

// The revision in the file's name, which is its fifth or a later part between hyphens:
// "LevelDatabase-android-1-2-345-x.assetbundle".
int LevelDatabase::DatabaseRevision() const {
    if (source.Filename.empty()) return SystemInfoHelper::Facts().versionCode;
    const auto parts = Text::Split(source.Filename, '-');
    for (std::size_t i = parts.size(); i-- > 5;) {
        const std::string_view part = parts[i - 1];
        int revision = 0;
        const auto [end, problem] = std::from_chars(part.data(), part.data() + part.size(), revision);
        if (problem == std::errc() && end == part.data() + part.size()) return revision;
    }
    return -1;
}

// ---- Hard levels

void LevelDifficultyModifiersRegistry::Register(std::shared_ptr<ILevelDifficultyModifier> modifier) {
    if (std::ranges::find(difficultyModifiers, modifier) == difficultyModifiers.end())
        difficultyModifiers.push_back(std::move(modifier));
}
bool LevelDifficultyModifiersRegistry::IsLevelHard(const LevelProxy& level) const {
    return std::ranges::any_of(difficultyModifiers, [&](const auto& modifier) { return modifier->IsLevelHard(level); });
}

// ---- The main map

void MainLevelDatabase::Loaded() {
    LevelDatabase::Loaded();
    if (maxSupportedHumanLevel == 0 && !levelStubs.empty()) maxSupportedHumanLevel = levelStubs.back().humanNumber;
    if (weekOneMaxAvailableHumanLevel == 0) weekOneMaxAvailableHumanLevel = maxSupportedHumanLevel;
}

LevelProxy MainLevelDatabase::GetLevel(int index) const {
    return index < 0 ? LevelProxy::Invalid : LevelProxy(GetMapAndLevelsIdentifier(), {index});
}

// Tools and tests that play levels for themselves have no progression: nothing is kept there.
std::string MainLevelDatabase::GetPersistedKey(const LevelProxy& level) const {
    return PersistedLevelKeys::KeyOf(level);
}
std::shared_ptr<ILevelAccomplishment> MainLevelDatabase::GetLevelData(bool createIfNotExisting,
                                                                      const LevelProxy& level) const {
    auto* progression = MainProgressionManager::Instance();
    return progression ? progression->GetLevelData(createIfNotExisting, level) : nullptr;
}
void MainLevelDatabase::RemoveLevelData(const LevelProxy& level) const {
    if (auto* progression = MainProgressionManager::Instance()) progression->RemoveLevelData(level);
}
void MainLevelDatabase::Save() const {
    if (auto* progression = MainProgressionManager::Instance()) progression->Save();
}
double MainLevelDatabase::GetGateProgress(const LevelProxy& level) const {
    const auto* progression = MainProgressionManager::Instance();
    return progression ? progression->GetGateProgress(level) : 0;
}
