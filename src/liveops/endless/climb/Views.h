// The screens of the endless challenge.
#pragma once

#include <string>
#include <vector>

#include "liveops/endless/EndlessChallenge.h"
#include "map/RankingList.h"
#include "map/RankingRow.h"
#include "ui/UIView.h"

// Invites to the challenge. Closes with 1 when the player wants to play.
class EndlessChallengeStartPopupView final : public UIView {
public:
    static void Describe(Description<EndlessChallengeStartPopupView>& type);
};

class EndlessChallengeLeaderboardItem final : public RankingRow {
public:
    static void Describe(Description<EndlessChallengeLeaderboardItem>& type);
    void Show(int position, const EndlessChallengeParticipant& participant, int allTimeBest);

private:
    Handle<UILabel> bestRow, unit, allTimeBestRow;
};

// How far all have come: (EndlessChallengeStandings, the player's best of all times, std::function<std::string()> that
// tells how long it still runs). Closes with 1 when the player wants to play, also without a connection.
class EndlessChallengeLeaderboardView final : public UIView {
public:
    static void Describe(Description<EndlessChallengeLeaderboardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Update() override;

private:
    Handle<UILabel> timerLabel;
    Handle<RankingList> ranking;
    Handle<SceneObject> notConnectedPivot;
    Handle<UILabel> notConnectedLabel;
};

// The end of a run: (its rows, the best of all times).
class EndlessChallengeEndView final : public UIView {
public:
    static void Describe(Description<EndlessChallengeEndView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> frame;
    Handle<SceneObject> cat;
    Handle<UILabel> descriptionRoundScore, descriptionBestScore;
};

// The event is over: (the best row in it).
class EndlessChallengeEndPopupView final : public UIView {
public:
    static void Describe(Description<EndlessChallengeEndPopupView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UILabel> yourBestLabel;
};
