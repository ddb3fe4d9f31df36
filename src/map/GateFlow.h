#pragma once

#include <memory>

#include "map/GateManager.h"
#include "map/MapFlow.h"

// Leads through the gate at which the player stands: opens it, and shows the reward, which the player has by then.
class GateFlow final : public virtual IFlow, public INextMapDot {
public:
    GateFlow(std::shared_ptr<GateManager> gates, std::shared_ptr<IMainProgression> progression)
        : gates(std::move(gates)), progression(std::move(progression)) {}

    Routine Run() override;
    void OnExit() override {}
    int NextDotIndexToOpen() const override { return nextDotIndexToOpen; }

private:
    std::shared_ptr<GateManager> gates;
    std::shared_ptr<IMainProgression> progression;
    int nextDotIndexToOpen = 0;
};
