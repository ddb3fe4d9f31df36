#pragma once

#include "liveops/seasonpass/model/SeasonPassPoints.h"
#include "ui/UILabel.h"

// For the screen of a level: the points that winning it would give, and nothing where it gives none.
class SeasonPassGameBoardWidget final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>()
            .Field("seasonPassPointsLabel", &SeasonPassGameBoardWidget::seasonPassPointsLabel)
            .Field("seasonPassPivot", &SeasonPassGameBoardWidget::seasonPassPivot);
    }

    void Show(const SeasonPassPlayLevelController& season, const LevelProxy& level) {
        const int points = season.GetPointsToBeGainedFromLevelAttempt(level);
        seasonPassPivot->SetActive(points > 0);
        seasonPassPointsLabel->SetText(std::to_string(points));
    }

private:
    Handle<UILabel> seasonPassPointsLabel;
    Handle<SceneObject> seasonPassPivot;
};
