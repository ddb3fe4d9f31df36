#pragma once

#include <limits>
#include <memory>

#include "base/Event.h"
#include "levels/LevelProxy.h"

class IGateManager;
class MainLevelDatabase;

// What most modules want to know of the main map. Levels are meant by their entry in its database, where gates count,
// or by the human number that players see.
class IMainLevels {
public:
    virtual ~IMainLevels() = default;

    // The farthest level that is open to players at all; -1 when none is.
    virtual int MaxAvailableLevel() const = 0;
    virtual int GetFarthestUnlockedLevelIndex() const = 0;
    virtual int GetHumanNumberFromLevelIndex(int levelIndex) const = 0;
};

// How far the player has come on the main map.
class IMainProgression : public IMainLevels {
public:
    Event<> developerCheated;

    virtual int MaxAvailableLevelHumanNumber() const = 0;

    // While nothing is completed, these give Invalid, -1 and 0. The first level is always unlocked.
    virtual LevelProxy GetFarthestCompletedLevelProxy() const = 0;
    virtual int GetFarthestCompletedLevelIndex() const = 0;
    virtual int GetFarthestCompletedLevelHumanNumber() const = 0;
    virtual LevelProxy GetFarthestUnlockedLevelProxy() const = 0;
    virtual int GetFarthestUnlockedLevelHumanNumber() const = 0;

    virtual std::shared_ptr<MainLevelDatabase> GetDatabase() const = 0;
    virtual int GetNumberOfStarsInLevel(int levelIndex) const = 0;
    virtual bool AreAllWon() const = 0;  // until more levels are opened
    // The farthest open level in which stars can still be won; -1 when there is none.
    virtual int GetFarthestLevelWithoutAllStars() const = 0;
    virtual std::shared_ptr<ILevelAccomplishment> GetLevelData(bool createIfNotExisting, const LevelProxy& level) = 0;
    // Stores the result of a level that was won, unless there is a better one.
    virtual void SaveLevelAccomplishments(const LevelProxy& level, int score) = 0;
    virtual void Save() = 0;
    // The manager is told when the player has gone on.
    virtual void SetGateManager(std::weak_ptr<IGateManager> gates) = 0;

    // Completes all levels up to this entry, and takes back those behind it.
    virtual void Developer_CompleteLevels(int upToLevelId, int wantedStars, bool notifyProvider) = 0;
};

// Opens more levels of the main map while the game is out, within the limits of its database.
class ILevelAmountProvider {
public:
    virtual ~ILevelAmountProvider() = default;
    virtual int GetMaxAvailableHumanNumber() const = 0;
};
class DefaultLevelAmountProvider final : public ILevelAmountProvider {
public:
    int GetMaxAvailableHumanNumber() const override { return 0; }
};
