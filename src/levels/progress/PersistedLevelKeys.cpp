#include "levels/progress/PersistedLevelKeys.h"

#include <charconv>

#include "levels/LevelDatabaseCollection.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr std::string_view category = "UserSettingsUpgrader";

int ParseIndex(const std::string& key) {
    int index = -1;
    const char* end = key.data() + key.size();
    return std::from_chars(key.data(), end, index).ptr == end ? index : -1;
}

}  // namespace

std::string PersistedLevelKeys::KeyOf(const LevelProxy& level) {
    const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase("Main");
    const auto& path = level.IndexPath();
    const int gate = database && !path.empty() ? database->GetGateIndex(path[0]) : -1;
    if (gate < 0) return fmt::format("0_{}", (database ? database->GetHumanNumber(level) : -1) - 1);
    return path.size() == 1 ? fmt::format("G_{}", gate) : fmt::format("G_{}_{}", gate, level.Index());
}

std::string PersistedLevelKeys::ConvertLevelIndexPersistedKey(const std::string& key) {
    const LevelProxy level("Main", {ParseIndex(key)});
    return level.IsValid() ? KeyOf(level) : key;
}

bool PersistedLevelKeys::Convert(MainProgressionManager::PersistableState& state) {
    std::map<std::string, std::shared_ptr<LevelAccomplishment>> added;
    for (const auto& [key, result] : state.levels) {
        const std::string converted = ConvertLevelIndexPersistedKey(key);
        if (converted == key) continue;
        VantrelLogger::Debug(category,
                             [&] { return fmt::format("Found level with key {}, parsed to {}", key, converted); });
        if (state.levels.contains(converted)) continue;
        VantrelLogger::Debug(category,
                             [&] { return fmt::format("Adding level with key {} to collection.", converted); });
        added.emplace(converted, result);
    }
    const bool hasAny = !added.empty();
    state.levels.merge(added);
    return hasAny;
}
