#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "levels/LevelProxy.h"
#include "levels/PieceId.h"

class ITutorialStep;
class LevelAsset;

enum class LevelSessionState : int {
    Playing = 0,
    NoMoreMoves = 1,
    ReadyForAftermath = 2,
    Failed = 3,
    Abandoned = 4,
    Completed = 5,
    DeathTriggered = 6,
};

// What board and tutorial may know of the level that is played.
class ILevelSession {
public:
    virtual ~ILevelSession() = default;
    virtual const LevelProxy& Level() const = 0;
    virtual int Points() const = 0;
    virtual bool FirstTimeCompleted() const = 0;
    virtual LevelSessionState SessionState() const = 0;
    virtual int MovesUsed() const = 0;
    virtual std::vector<const ITutorialStep*> GetTutorialSteps() const = 0;

    virtual std::shared_ptr<const LevelAsset> Asset() const = 0;
    // The colours of the balls, in the order of the level's table.
    virtual std::vector<MatchFlag> GetSpawnColors(const std::function<bool(MatchFlag)>& filter = {}) const = 0;
    virtual std::vector<MatchFlag> AdjustedEnabledPowerupColors() const = 0;
};
