#pragma once

#include "levelplay/flow/QuitConsequences.h"
#include "map/EventMaps.h"
#include "ui/UILabel.h"

// Shows the level at which the player is, the first level to which he falls back, and the life that he loses.
class LostRunConsequenceDisplay final : public QuitConsequencesDisplay {
public:
    static void Describe(Description<LostRunConsequenceDisplay>& type);
    void Initialize(int level, bool costsLife);

private:
    Handle<UILabel> fromLabel, toLabel;
    Handle<SceneObject> steps, life;
};

// Tells that leaving a level of an event takes back those that were won before it.
class LostRunConsequencePlugin final : public IQuitConsequencesPlugin {
public:
    LostRunConsequencePlugin(std::shared_ptr<IFlowStack> flows, std::shared_ptr<IQuitConsequencesPlugin> life)
        : flows(std::move(flows)), life(std::move(life)) {}

    bool WillShowConsequence() const override { return LevelsAtStake() > 0; }
    QuitConsequencesDisplay& CreateConsequencesDisplay() override;

private:
    int LevelsAtStake() const;

    std::shared_ptr<IFlowStack> flows;
    std::shared_ptr<IQuitConsequencesPlugin> life;
};
