#include "levels/MainProgressionManager.h"

#include "analytics/BasicEvent.h"
#include "boot/BuilderOf.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/MainLevelsSystemBuilder.h"
#include "levels/progress/PersistedLevelKeys.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

MainProgressionManager* current = nullptr;

constexpr const char* deviceResults = "mainResults";  // where results were kept before they followed the player

std::shared_ptr<MainLevelDatabase> MainDatabase() {
    return LevelDatabaseCollection::Instance().GetLevelDatabase<MainLevelDatabase>("Main");
}

int HumanNumberOf(const LevelProxy& level) { return level.IsValid() ? level.HumanNumber() : 0; }

using Results = std::map<std::string, std::shared_ptr<LevelAccomplishment>>;

// Adds other results, and keeps the better one where both have the same level.
void KeepBest(Results& results, const Results& others) {
    for (const auto& [key, other] : others) {
        if (!other) continue;
        auto& result = results[key];
        if (!result) result = std::make_shared<LevelAccomplishment>();
        result->Points = std::max(result->Points, other->Points);
        result->Stars = std::max(result->Stars, other->Stars);
    }
}

}  // namespace

// ---- The state

void MainProgressionManager::PersistableState::RefreshFarthestCompletedLevelId() {
    const auto database = MainDatabase();
    if (!database) return;
    farthestCompletedLevelId = -1;
    for (int entry = 0; entry < database->NumberOfAvailableLevels(); ++entry) {
        const auto found = levels.find(PersistedLevelKeys::KeyOf(database->GetLevel(entry)));
        if (found != levels.end() && found->second && found->second->Points > 0) farthestCompletedLevelId = entry;
    }
}

void MainProgressionManager::PersistableState::MergeFromOther(const PersistableState& newest, const PersistableState*) {
    PersistableState converted = newest;  // an older version of the game may have saved it
    PersistedLevelKeys::Convert(converted);
    KeepBest(levels, converted.levels);
    if (newest.hardStars) {
        if (!hardStars) hardStars.emplace();
        for (const auto& [key, stars] : *newest.hardStars) {
            const auto [entry, isNew] = hardStars->try_emplace(key, stars);
            if (!isNew) entry->second = std::max(entry->second, stars);
        }
    }
    RefreshFarthestCompletedLevelId();
}

// ---- The manager

MainProgressionManager::MainProgressionManager(std::shared_ptr<IUserSettings> settings,
                                               std::shared_ptr<IGameEventManager> gameEvents,
                                               std::shared_ptr<ILevelAmountProvider> levelAmount)
    : settings(std::move(settings)), gameEvents(std::move(gameEvents)), levelAmount(std::move(levelAmount)) {
    current = this;
    if (PersistedLevelKeys::Convert(State())) Save();
    TakeOverDeviceResults();
    // The map may have other entries than where and when the results were stored.
    const auto count = [this] { State().RefreshFarthestCompletedLevelId(); };
    newMap = LevelDatabaseCollection::Instance().changed.Subscribe(count);
    newResults = this->settings->settingsSaved.Subscribe(count);
    count();
    RetroactivelyAssignHardStars();
}

MainProgressionManager::~MainProgressionManager() {
    if (current == this) current = nullptr;
}

MainProgressionManager* MainProgressionManager::Instance() { return current; }

void MainProgressionManager::TakeOverDeviceResults() {
    const Json stored = Json::Parse(VantrelPlayerPrefs::GetSignedString(deviceResults));
    if (!stored.AsTable()) return;
    Results results;
    JsonSerializer::FromJson(ValueTypeOf<Results>(), &results, stored, deviceResults);
    KeepBest(State().levels, results);
    Save();
    VantrelPlayerPrefs::DeleteKey(deviceResults);
}

void MainProgressionManager::RetroactivelyAssignHardStars() {
    const auto database = GetDatabase();
    if (State().hardStars || !database) return;
    auto& hardStars = State().hardStars.emplace();
    for (int entry = 0; entry < database->NumberOfAvailableLevels(); ++entry) {
        const LevelProxy level = database->GetLevel(entry);
        if (level.IsCompleted() && level.Stub().difficulty == LevelDifficulty::Hard)
            hardStars[PersistedLevelKeys::KeyOf(level)] = level.Stars();
    }
}

// ---- How far

std::shared_ptr<MainLevelDatabase> MainProgressionManager::GetDatabase() const { return MainDatabase(); }

int MainProgressionManager::MaxAvailableLevelHumanNumber() const {
    const auto database = GetDatabase();
    return database ? std::max(database->weekOneMaxAvailableHumanLevel,
                               std::min(levelAmount->GetMaxAvailableHumanNumber(), database->maxSupportedHumanLevel))
                    : 0;
}

int MainProgressionManager::MaxAvailableLevel() const {
    const auto database = GetDatabase();
    return database ? std::min(database->NumberOfAvailableLevels() - 1,
                               database->NonGateIndexToDotIndex(MaxAvailableLevelHumanNumber() - 1))
                    : -1;
}

bool MainProgressionManager::AreAllWon() const {
    const int last = MaxAvailableLevel();
    return last >= 0 && GetFarthestCompletedLevelIndex() >= last;
}

bool MainProgressionManager::IsLevelAvailable(const LevelProxy& level) const {
    return level.IsValid() && level.Index() <= MaxAvailableLevel();
}

LevelProxy MainProgressionManager::GetFarthestCompletedLevelProxy() const {
    const auto database = GetDatabase();
    return database ? database->GetLevel(std::min(State().farthestCompletedLevelId, MaxAvailableLevel()))
                    : LevelProxy::Invalid;
}

int MainProgressionManager::GetFarthestCompletedLevelHumanNumber() const {
    return HumanNumberOf(GetFarthestCompletedLevelProxy());
}

LevelProxy MainProgressionManager::GetFarthestUnlockedLevelProxy() const {
    const LevelProxy completed = GetFarthestCompletedLevelProxy();
    if (completed == LevelProxy::Invalid) return {"Main", {0}};
    const LevelProxy next = completed.NextLevel();
    return IsLevelAvailable(next) ? next : completed;
}

int MainProgressionManager::GetFarthestUnlockedLevelHumanNumber() const {
    return HumanNumberOf(GetFarthestUnlockedLevelProxy());
}

int MainProgressionManager::GetHumanNumberFromLevelIndex(int levelIndex) const {
    return HumanNumberOf(LevelProxy("Main", {levelIndex}));
}

double MainProgressionManager::ClampedGateProgress() const {
    const auto manager = gates.lock();
    return manager ? std::clamp(manager->CurrentGateKeys() + 1, 1, 3) : 0;
}

double MainProgressionManager::GetGateProgress(const LevelProxy& level) const {
    const auto database = GetDatabase();
    const bool isInGate = database && level.IndexPath().size() > 1 && database->GetGateIndex(level.IndexPath()[0]) >= 0;
    return isInGate ? ClampedGateProgress() * 0.1 : 0;
}

MainProgressionManager::UserProgress MainProgressionManager::GetUserProgressValues() const {
    const int highest = GetFarthestUnlockedLevelHumanNumber();
    const auto manager = gates.lock();
    return {highest, highest + (manager && manager->PlayerOnGate() ? ClampedGateProgress() * 0.1 : 0)};
}

// ---- Results

std::shared_ptr<ILevelAccomplishment> MainProgressionManager::GetLevelData(bool createIfNotExisting,
                                                                           const LevelProxy& level) {
    auto& levels = State().levels;
    const std::string key = PersistedLevelKeys::KeyOf(level);
    const auto found = levels.find(key);
    if (found != levels.end() && found->second) return found->second;
    return createIfNotExisting ? levels[key] = std::make_shared<LevelAccomplishment>() : nullptr;
}

void MainProgressionManager::RemoveLevelData(const LevelProxy& level) {
    const std::string key = PersistedLevelKeys::KeyOf(level);
    State().levels.erase(key);
    if (State().hardStars) State().hardStars->erase(key);
}

int MainProgressionManager::GetNumberOfStarsInLevel(int levelIndex) const {
    const auto database = GetDatabase();
    return database ? database->GetLevel(levelIndex).Stars() : 0;
}

int MainProgressionManager::GetFarthestLevelWithoutAllStars() const {
    const auto database = GetDatabase();
    int entry = database ? GetFarthestUnlockedLevelIndex() : -1;
    while (entry >= 0 && (database->GetGateIndex(entry) >= 0 || GetNumberOfStarsInLevel(entry) > 2)) --entry;
    return entry;
}

int MainProgressionManager::GetNumberOfStarsInLevels(int first, int last) const {
    int stars = 0;
    for (int entry = first; entry <= last; ++entry) stars += GetNumberOfStarsInLevel(entry);
    return stars;
}

int MainProgressionManager::GetTotalEarnedStars() const {
    const auto database = GetDatabase();
    int stars = 0;
    for (int entry = 0; database && entry < database->NumberOfAvailableLevels(); ++entry) {
        const LevelProxy level = database->GetLevel(entry);
        if (level.IsUnlocked()) stars += level.Stars();
    }
    return stars;
}

int MainProgressionManager::GetHardStars(const LevelProxy& level) const {
    const auto& hardStars = State().hardStars;
    if (!hardStars) return 0;
    const auto found = hardStars->find(PersistedLevelKeys::KeyOf(level));
    return found == hardStars->end() ? 0 : found->second;
}

bool MainProgressionManager::InternalSetHardStars(const LevelProxy& level, int stars) {
    auto& hardStars = State().hardStars;
    if (!hardStars) hardStars.emplace();
    const auto [entry, isNew] = hardStars->try_emplace(PersistedLevelKeys::KeyOf(level), stars);
    if (!isNew && entry->second >= stars) return false;
    entry->second = stars;
    return true;
}

void MainProgressionManager::SetHardStars(const LevelProxy& level, int stars) {
    if (InternalSetHardStars(level, stars)) Save();
}

void MainProgressionManager::SaveLevelAccomplishments(const LevelProxy& level, int score) {
    level.SaveSessionAccomplishment(score);
    if (level.GetLevelDifficulty() == LevelDifficulty::Hard) SetHardStars(level, level.NumberOfStarsFromPoints(score));
    if (const auto manager = gates.lock()) manager->UpdateGate();
}

void MainProgressionManager::Save() {
    State().RefreshFarthestCompletedLevelId();
    settings->GetSettings<PublicState>().latestUnlockedIndex = GetFarthestCompletedLevelIndex();
    settings->SaveLocalSettings();
}

void MainProgressionManager::Developer_CompleteLevels(int upToLevelId, int wantedStars, bool notifyProvider) {
    const auto database = GetDatabase();
    for (int entry = 0; database && entry < database->NumberOfAvailableLevels(); ++entry) {
        const LevelProxy level = database->GetLevel(entry);
        RemoveLevelData(level);
        if (entry > upToLevelId) continue;
        const auto result = GetLevelData(true, level);
        result->Points = 100;
        result->Stars = entry == upToLevelId ? wantedStars : 3;
        if (level.GetLevelDifficulty() == LevelDifficulty::Hard) InternalSetHardStars(level, result->Stars);
    }
    Save();
    if (notifyProvider) gameEvents->Emit(GameEventType::DeveloperCheated);
    developerCheated.Raise();
}

// ---- How the game gets it

MainLevelsSystem MainLevelsSystemBuilder::Build() {
    const auto& [settings, gameEvents, analytics, levelAmount] = needed;
    const auto progression = std::make_shared<MainProgressionManager>(settings, gameEvents, levelAmount);
    analytics->RegisterDecorator<BasicEvent>([progress = std::weak_ptr(progression)](BasicEvent& event) {
        const auto manager = progress.lock();
        if (!manager) return;
        const auto [highest, withGates] = manager->GetUserProgressValues();
        event.userProgression = highest;
        event.userProgressionWithGates = withGates;
    });
    LevelDatabaseCollection::Instance().RegisterLevelDatabaseListener("Main");
    return {progression, progression};
}
template BuilderInfo BuilderOf<MainLevelsSystemBuilder>();
