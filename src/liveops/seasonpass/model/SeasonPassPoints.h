// Levels that are won for the first time give points: fewer with each attempt.
#pragma once

#include <functional>

#include "cloud/sync/SettingsProvider.h"
#include "cloud/sync/UserSettings.h"
#include "liveops/seasonpass/SeasonPassProgression.h"

class ILevelAttempt;
class IPlayFlowEvents;

// How often the player has begun the level that he is at, map by map.
struct MapAttemptsEntry {
    bool StoreAlreadyCompletedLevels = false;
    std::string MapInstanceId;  // the tournament or event that the map belongs to now
    int LatestLevelHumanNumber = -1, LatestLevelAttempts = 0;
    std::vector<int> AlreadyCompletedLevels;  // where players fall back, and win levels again

    static void Describe(auto& type) {
        using Entry = MapAttemptsEntry;
        type.Json("storeAlreadyCompletedLevels", &Entry::StoreAlreadyCompletedLevels);
        type.Json("mapInstanceId", &Entry::MapInstanceId);
        type.Json("latestLevelHumanNumber", &Entry::LatestLevelHumanNumber);
        type.Json("latestLevelAttempts", &Entry::LatestLevelAttempts);
        type.Json("alreadyCompletedLevels", &Entry::AlreadyCompletedLevels);
    }
};
struct MapAttemptsProviderPersistableState {
    std::map<std::string, MapAttemptsEntry> Data;

    void MergeFromOther(const MapAttemptsProviderPersistableState& newest, const MapAttemptsProviderPersistableState*);
    static void Describe(auto& type) {
        type.With(PrivateSettings<MapAttemptsProviderPersistableState>("ma"))
            .Json("mapAttemptsData", &MapAttemptsProviderPersistableState::Data);
    }
};

class MapAttemptsProvider final {
public:
    MapAttemptsProvider(std::shared_ptr<IUserSettings> settings, IPlayFlowEvents& playFlows);

    bool ShouldCountAttempts(const LevelProxy& level) const;  // false for levels that can't give points
    // How many attempts at the level have begun. An attempt begins with its first shot.
    int GetAttempts(const LevelProxy& level) const;
    bool HasShot() const { return hasShot; }  // whether the player has shot in the present level
    void Clear();

private:
    void RegisterAttempt(const LevelProxy& level);
    MapAttemptsProviderPersistableState& State() const {
        return settings->GetSettings<MapAttemptsProviderPersistableState>();
    }

    std::shared_ptr<IUserSettings> settings;
    bool hasShot = false;
    Subscription playFlowCreated, movesUsed;
};

class SeasonPassPlayLevelController final {
public:
    struct Services {
        std::shared_ptr<SeasonPassFeatureHandler> handler;
        std::shared_ptr<SeasonPassActivation> activation;
        std::shared_ptr<SeasonPassProgression> progression;
        std::shared_ptr<MapAttemptsProvider> attempts;
        std::shared_ptr<IConfigurationManager> configuration;
    };
    SeasonPassPlayLevelController(Services services, IPlayFlowEvents& playFlows);

    // Raised with the points that a level has just given, and with its human number. Both the points and the victory
    // are stored in the same step.
    GuardedEvent<int, int> PointsForLevelAttemptCalculated;

    // The points that the next attempt at a level would give; 0 for levels that give none.
    int GetPointsToBeGainedFromLevelAttempt(const LevelProxy& level) const;
    // The points for winning the present level now, and those for winning it in a new attempt.
    int GetPointsToBeGainedFromCurrentLevelAttempt() const;
    int GetPointsToBeGainedFromNextLevelAttempt() const;
    bool WillWorsePointsBeObtained() const {
        return GetPointsToBeGainedFromNextLevelAttempt() < GetPointsToBeGainedFromCurrentLevelAttempt();
    }

private:
    bool CountsPoints(const LevelProxy& level) const;
    int PointsOf(const LevelProxy& level, int attempt) const;
    void Won(const ILevelAttempt& attempt);

    Services services;
    std::optional<LevelProxy> level;  // that is played
    Subscription playFlowCreated;
};
