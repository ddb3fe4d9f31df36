#pragma once

#include <memory>

#include "cloud/sync/Leaderboards.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levels/IMainProgression.h"
#include "map/MapFlow.h"

// The game's celebration of a won level, which asks how it goes on.
class IMainLevelVictory {
public:
    virtual ~IMainLevelVictory() = default;
    virtual Routine ShowVictory(std::shared_ptr<ILevelAttempt> attempt,
                                EnumeratorResult<PostLevelPlayedAction> action) = 0;
};

struct MainLevelServices {
    std::shared_ptr<IPlayFlowFactory> playFlowFactory;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IMainLevelVictory> victory;
    std::shared_ptr<ILeaderboards> leaderboards;  // may be null
};

// Plays one level of the main map, keeps its result, and says which dot comes next.
class MainLevelFlow : public virtual IFlow,
                      public INextMapDot,
                      public IPlayFlowContext,
                      public std::enable_shared_from_this<MainLevelFlow> {
public:
    MainLevelFlow(MainLevelServices services, LevelProxy level)
        : services(std::move(services)), level(std::move(level)) {}

    Routine Run() override;
    int NextDotIndexToOpen() const override { return nextDotIndexToOpen; }

    bool ConsumesNormalLives() const override { return true; }
    Routine ShowVictoryScreenAndChooseAction(std::shared_ptr<ILevelAttempt> attempt,
                                             EnumeratorResult<PostLevelPlayedAction> action) override {
        return services.victory->ShowVictory(std::move(attempt), action);
    }
    std::string GetLevelDescriptionForEndUser() const override;

private:
    void SaveResult(int score) const;

    MainLevelServices services;
    LevelProxy level;
    std::shared_ptr<ICorePlayFlow> playFlow;
    int nextDotIndexToOpen = 0;
};
