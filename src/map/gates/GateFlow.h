#pragma once

#include <memory>

#include "levelplay/flow/ICorePlayFlow.h"
#include "map/GateManager.h"
#include "map/MapFlow.h"

// Leads through the gate at which the player stands: opens it, and shows what lay behind it.
class GateFlow final : public virtual IFlow, public INextMapDot {
public:
    explicit GateFlow(std::shared_ptr<GateManager> gates) : gates(std::move(gates)) {}

    Routine Run() override;
    int NextDotIndexToOpen() const override { return nextDotIndexToOpen; }

private:
    std::shared_ptr<GateManager> gates;
    int nextDotIndexToOpen = 0;
};

// Plays the next level of the gate at which the player stands. Won, it brings a key.
class GateLevelFlow final : public virtual IFlow,
                            public IPlayFlowContext,
                            public std::enable_shared_from_this<GateLevelFlow> {
public:
    GateLevelFlow(std::shared_ptr<GateManager> gates, std::shared_ptr<IPlayFlowFactory> playFlowFactory)
        : gates(std::move(gates)), playFlowFactory(std::move(playFlowFactory)) {}

    Routine Run() override;

    bool ConsumesNormalLives() const override { return true; }
    Routine ShowVictoryScreenAndChooseAction(std::shared_ptr<ILevelAttempt> attempt,
                                             EnumeratorResult<PostLevelPlayedAction> action) override;
    std::string GetLevelDescriptionForEndUser() const override;

private:
    void TakeKey();

    std::shared_ptr<GateManager> gates;
    std::shared_ptr<IPlayFlowFactory> playFlowFactory;
    std::shared_ptr<ICorePlayFlow> playFlow;
    bool hasKey = false;
};
