// The screens of the level dash.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "inventory/SagaRewardGrid.h"
#include "liveops/leveldash/LevelDash.h"
#include "map/RankingList.h"
#include "map/RankingRow.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

namespace LevelDash {

using TimeLeft = std::function<std::string()>;

}  // namespace LevelDash

// Tells of a race that has begun or still runs: (LevelDash::TimeLeft, level where it began, isReminder). Closes with 1
// when the player begins.
class LevelDashStartView final : public UIView {
public:
    static void Describe(Description<LevelDashStartView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Update() override;

private:
    void BeginClicked() { Close(isReminder ? 0 : 1); }

    Handle<UILabel> timerLabel, descriptionLabel;
    Handle<UIInstantiator> beginButton;
    bool isReminder = false;
};

class LevelDashLeaderboardItem final : public RankingRow {
public:
    static void Describe(Description<LevelDashLeaderboardItem>& type);
    void Show(const LevelDashEntryDTO& entry, const LevelDashStandings& standings, int startLevel, int rewards);

private:
    Handle<UILabel> scoreLabel;
    Handle<UISprite> prizeIcon;
    std::vector<std::string> prizeSpriteNames;  // from the first rank on
    vec3 namePosition{0};
};

// All who take part: (LevelDash::TimeLeft, level where it began, LevelDashStandings, LevelDashConfig).
class LevelDashLeaderboardView final : public UIView {
public:
    static void Describe(Description<LevelDashLeaderboardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Update() override;

private:
    void InfoClicked();

    Handle<UILabel> timerLabel;
    std::vector<Handle<SagaRewardGrid>> prizes;  // of each place that wins some
    Handle<RankingList> ranking;
};

// The race is over. Closes with 1 when the player wants to see how it went.
class LevelDashEndedView final : public UIView {
public:
    static void Describe(Description<LevelDashEndedView>& type);
};
