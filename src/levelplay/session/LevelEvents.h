// What is reported of a level. Each event tells of which level, and in which attempt.
#pragma once

#include <optional>
#include <string>

#include "analytics/Analytics.h"
#include "analytics/BasicEvent.h"
#include "levelplay/session/LevelServices.h"
#include "levels/LevelProxy.h"

class LevelSession;

struct BasicMissionEventBase : BasicEvent {
    BasicMissionEventBase() = default;
    explicit BasicMissionEventBase(const LevelSession& session);
    explicit BasicMissionEventBase(const LevelProxy& level);  // fills in what is known before the level is played
    static void Describe(Description<BasicMissionEventBase>& type);

    // The bundle that the level's database came from; empty for a built-in one.
    std::string assetBundleName, assetBundleUrl;
    std::optional<int> availableMainMapLevels;
    std::optional<bool> isHard, isTutorial;
    std::optional<std::string> levelCollection;
    std::string levelDatabaseName;
    int levelDatabaseRevision = 0;
    std::string levelFilename;
    std::optional<int> levelGoalPiecesTotal;
    std::string levelHash;
    int levelNumber = 0;
    std::optional<std::string> levelType;
    std::optional<int> gateNumber;
};

struct BasicMissionEvent : BasicMissionEventBase {
    using BasicMissionEventBase::BasicMissionEventBase;
    static void Describe(Description<BasicMissionEvent>& type);

    std::optional<int> levelSecondsAimed, levelSeed;
};

// A shot with the power of one cat or of several. A cat's figure is 100 when it was full, less when the rest was
// bought, and -1 when it took no part.
struct PowerComboEvent final : BasicMissionEvent {
    PowerComboEvent() = default;
    explicit PowerComboEvent(LevelSession& session);
    static void Describe(Description<PowerComboEvent>& type);

    std::optional<int> blue, green, red, yellow;
    int powersUsedCount = 0, purchaseCount = 0, availableCount = 0;
};

struct TapToSkipButtonClickedEvent final : BasicMissionEvent {
    using BasicMissionEvent::BasicMissionEvent;
    static void Describe(Description<TapToSkipButtonClickedEvent>& type);
};

struct SeagullSeenEvent final : BasicEvent {
    SeagullSeenEvent() = default;
    explicit SeagullSeenEvent(bool wasHit) : wasHit(wasHit) {}
    static void Describe(Description<SeagullSeenEvent>& type);

    bool wasHit = false;
};

template <Described E>
void LogEvent(const LevelServices& services, E event) {
    if (services.analytics) services.analytics->LogEvent(std::move(event));
}
