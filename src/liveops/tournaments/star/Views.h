// The screens of the star tournament.
#pragma once

#include <functional>
#include <string>

#include "engine/assets/Resources.h"
#include "inventory/SagaRewardGrid.h"
#include "liveops/tournaments/StarTournament.h"
#include "liveops/tournaments/star/Results.h"
#include "map/RankingList.h"
#include "map/RankingRow.h"
#include "ui/UIView.h"

namespace StarTournament {

using TimeLeft = std::function<std::string()>;

template <class T>
T& CreateView(const char* name) {
    return Resources::Clone(std::string("StarTournament/") + name).Need<T>();
}

}  // namespace StarTournament

// Tells that there is a tournament: (StarTournament::TimeLeft).
class StarTournamentStartView final : public UIView {
public:
    static void Describe(Description<StarTournamentStartView>& type);

protected:
    void Update() override;

private:
    Handle<UILabel> timerLabel;
};

// Tells that a tournament has ended: (whether it is the present one). Closes with 1 when the player wants to see what
// he has won.
class StarTournamentEndedView final : public UIView {
public:
    static void Describe(Description<StarTournamentEndedView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<SceneObject> endedDescription, previousEndedDescription;
};

class StarTournamentLeaderboardItem final : public RankingRow {
public:
    static void Describe(Description<StarTournamentLeaderboardItem>& type);
    void Show(int rank, const StarTournament::Participant& participant, int level, bool isPlayer,
              const StarTournamentConfig& config);

private:
    Handle<UILabel> scoreLabel, levelLabel;
    Handle<SagaRewardGrid> prizes;
    Handle<UISprite> prizeIcon;
    std::vector<std::string> prizeSpriteNames;  // from the first rank on
};

// All who take part: (StarTournament::TimeLeft). A wheel turns until the standings are there.
class StarTournamentLeaderboardView final : public UIView {
public:
    static void Describe(Description<StarTournamentLeaderboardView>& type);
    void SetResults(const StarTournament::Results& results, int ownLevel, const StarTournamentConfig& config);
    void TellOwnPlace(int rank);  // when the tournament is over, in place of the time

protected:
    void Update() override;

private:
    Handle<UILabel> timerLabel, ownPlace;
    Handle<RankingList> ranking;
    Handle<SceneObject> timer, loadingSpinner;
};

// Flies from a level to the button of the tournament.
class StarTournamentStar final : public Component {
public:
    static void Describe(Description<StarTournamentStar>& type);
    void Initialize(bool isHard);

private:
    Handle<SceneObject> normalStar, hardStar;
};
