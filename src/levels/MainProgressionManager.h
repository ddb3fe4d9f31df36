#pragma once

#include <map>
#include <optional>
#include <string>

#include "boot/GameEventManager.h"
#include "cloud/sync/SettingsProvider.h"
#include "cloud/sync/UserSettings.h"
#include "levels/IGateManager.h"
#include "levels/IMainProgression.h"

class MainLevelDatabase;

// Keeps the player's results on the main map in the user settings. The database of the main map stores through it.
class MainProgressionManager final : public IMainProgression {
public:
    struct PersistableState {
        std::map<std::string, std::shared_ptr<LevelAccomplishment>> levels;  // by the keys of PersistedLevelKeys
        std::optional<std::map<std::string, int>> hardStars;  // stars that were won while the level was a hard one
        int farthestCompletedLevelId = -1;                    // as it was computed last

        void RefreshFarthestCompletedLevelId();
        void MergeFromOther(const PersistableState& newest, const PersistableState* last);
        static void Describe(auto& type) {
            type.With(PrivateSettings<PersistableState>("le")).Json("levels", &PersistableState::levels);
            type.Json("hardStars", &PersistableState::hardStars)
                .Json("map", &PersistableState::farthestCompletedLevelId);
        }
    };
    // What friends see.
    struct PublicState {
        int latestUnlockedIndex = 0;  // the farthest completed entry

        void MergeFromOther(const PublicState& newest, const PublicState*) {
            latestUnlockedIndex = std::max(latestUnlockedIndex, newest.latestUnlockedIndex);
        }
        static void Describe(auto& type) {
            type.With(PublicSettings<PublicState>("lePublic")).Json("at", &PublicState::latestUnlockedIndex);
        }
    };

    MainProgressionManager(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IGameEventManager> gameEvents,
                           std::shared_ptr<ILevelAmountProvider> levelAmount);
    ~MainProgressionManager() override;

    // The one that was made last. Null in tools and tests that play levels for themselves: nothing is kept there.
    static MainProgressionManager* Instance();

    // The gates need the progress to be built, so they are set afterwards.
    void SetGateManager(std::weak_ptr<IGateManager> manager) override { gates = std::move(manager); }

    int MaxAvailableLevel() const override;
    int MaxAvailableLevelHumanNumber() const override;
    bool AreAllWon() const override;
    bool IsLevelAvailable(const LevelProxy& level) const;
    LevelProxy GetFarthestCompletedLevelProxy() const override;
    int GetFarthestCompletedLevelIndex() const override { return GetFarthestCompletedLevelProxy().Index(); }
    int GetFarthestCompletedLevelHumanNumber() const override;
    LevelProxy GetFarthestUnlockedLevelProxy() const override;
    int GetFarthestUnlockedLevelIndex() const override { return std::max(0, GetFarthestUnlockedLevelProxy().Index()); }
    int GetFarthestUnlockedLevelHumanNumber() const override;
    int GetHumanNumberFromLevelIndex(int levelIndex) const override;

    std::shared_ptr<MainLevelDatabase> GetDatabase() const override;
    int GetNumberOfStarsInLevel(int levelIndex) const override;
    int GetFarthestLevelWithoutAllStars() const override;
    int GetNumberOfStarsInLevels(int first, int last) const;  // both included
    int GetTotalEarnedStars() const;
    std::shared_ptr<ILevelAccomplishment> GetLevelData(bool createIfNotExisting, const LevelProxy& level) override;
    void RemoveLevelData(const LevelProxy& level);
    int GetHardStars(const LevelProxy& level) const;
    void SetHardStars(const LevelProxy& level, int stars);
    void SaveLevelAccomplishments(const LevelProxy& level, int score) override;
    void Save() override;
    void Developer_CompleteLevels(int upToLevelId, int wantedStars, bool notifyProvider) override;

    // A tenth for each key that the player has found in the gate that the level lies in, and 0 for levels outside of
    // gates.
    double GetGateProgress(const LevelProxy& level) const;
    struct UserProgress {
        int highest;
        double withGates;
    };
    UserProgress GetUserProgressValues() const;

private:
    PersistableState& State() const { return settings->GetSettings<PersistableState>(); }
    bool InternalSetHardStars(const LevelProxy& level, int stars);
    double ClampedGateProgress() const;
    void TakeOverDeviceResults();
    void RetroactivelyAssignHardStars();

    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IGameEventManager> gameEvents;
    std::shared_ptr<ILevelAmountProvider> levelAmount;
    std::weak_ptr<IGateManager> gates;
    Subscription newMap, newResults;
};
