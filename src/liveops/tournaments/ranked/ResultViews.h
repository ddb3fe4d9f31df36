// What a tournament pays, how the players stand in it, and how it has ended.
#pragma once

#include "inventory/SagaRewardGrid.h"
#include "liveops/tournaments/ranked/EntryViews.h"
#include "map/RankingList.h"
#include "map/RankingRow.h"

// A row of the prizes: for which places, and what.
class TournamentRewardItem final : public Component {
public:
    static void Describe(Description<TournamentRewardItem>& type);
    void Show(const TournamentPrizeConfig& tier);
    void SetOwn(bool isOwn);  // marks the prize that the player has won
    Routine AnimateGivingReward() { return rewardGrid->Animate(true, true); }

private:
    Handle<UILabel> positionNumber;
    std::vector<Handle<SceneObject>> medals;  // of the first places, in place of the number
    Handle<UISprite> paper;
    Handle<SagaRewardGrid> rewardGrid;
};

// The prizes of a rank: (rank). Any rank can be looked at. When a tournament has ended, the player's face climbs to
// what he has won.
class TournamentInfoView final : public UIView {
public:
    static void Describe(Description<TournamentInfoView>& type);
    Routine AnimateAvatar(int prizeTier);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void ShowRank(TournamentRank rank);
    vec3 AvatarPlace(std::size_t row) const;
    Routine Jump(vec3 from, vec3 to);

    TournamentRankButtons& Ranks() const { return rankButtons->GetInstance()->Need<TournamentRankButtons>(); }

    Handle<UIInstantiator> frame, portrait, rankButtons;
    Handle<UILabel> numberOfParticipants;
    Handle<SceneObject> rewardItemPrefab, grid, avatarPivot;
    Curve avatarAttentionCurve;
    float rowHeight = 96;
    std::vector<Handle<TournamentRewardItem>> rows;
    Subscription rankClicked;
};

class TournamentEndedView final : public UIView {
public:
    static void Describe(Description<TournamentEndedView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> frame;
    Handle<UISprite> trophy;
};

class TournamentLeaderboardItem final : public RankingRow {
public:
    static void Describe(auto& type) {
        type.template Extends<RankingRow>().Field("score", &TournamentLeaderboardItem::score);
    }
    void Show(int position, const CloudScore& score, bool isOwn);

private:
    Handle<UILabel> score;
};

// How all players stand: (whether the tournament has ended). Then it climbs to the player's place, presents him, and
// closes.
class TournamentLeaderboardView final : public UIView {
public:
    static void Describe(Description<TournamentLeaderboardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override;
    void ViewWillDisappear() override;
    void Destroyed() override { animationFiber->Terminate(); }
    void Update() override;

private:
    void UpdateTable();
    Routine PresentPlayer();

    Handle<UIInstantiator> frame;
    Handle<UILabel> timeLeft;
    Handle<RankingList> ranking;
    Curve attentionCurve;
    bool isFinal = false;
    Subscription stateUpdated;
    std::shared_ptr<Fiber> animationFiber = std::make_shared<Fiber>();
};
