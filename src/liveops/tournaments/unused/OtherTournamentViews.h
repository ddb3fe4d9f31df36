// Views that tournaments do without: players get all their tickets together, and scores are sent as the map comes.
#pragma once

#include "liveops/tournaments/ranked/EntryViews.h"

// Which ticket the player has won, and from which level on it is of use: (rank).
class TicketEarnedView final : public UIView {
public:
    static void Describe(Description<TicketEarnedView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UILabel> description;
    Handle<UISprite> ticket;
};

// Sends the score that waits, and lets the player try again when that fails. Closes with 1 when nothing waits any more.
class TournamentSubmitScoreView final : public UIView {
public:
    static void Describe(Description<TournamentSubmitScoreView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillDisappear() override { updateFiber->Terminate(); }
    void Destroyed() override { updateFiber->Terminate(); }

private:
    void RetryClicked() { updateFiber->Start(UpdateState()); }
    Routine UpdateState();
    void ShowRetry(bool isShown);

    Handle<SceneObject> retryPivot, waitPivot;
    Handle<UILabel> rankName;
    Handle<UISprite> rankIcon;
    std::shared_ptr<Fiber> updateFiber = std::make_shared<Fiber>();
};
