// The way into a tournament: which one, for a ticket, and what it is about.
#pragma once

#include "base/Curve.h"
#include "inventory/SagaRewardGrid.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "liveops/tournaments/ranked/TournamentSetup.h"
#include "presentation/TutorialSpeechBubble.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

// The first parameter of a view; shown by itself, it is about the first rank.
inline TournamentRank ShownRank(const UIView& view) {
    const auto* const rank = view.Parameter<TournamentRank>(0);
    return rank ? *rank : TournamentRank::Bronze;
}

// Three medals of which one is chosen.
class TournamentRankButtons final : public Component {
public:
    static void Describe(Description<TournamentRankButtons>& type);
    Event<TournamentRank> clicked;
    void Select(TournamentRank rank);
    void LockRanks();  // those that the player hasn't reached yet only tell from which level on they open

private:
    void Click(TournamentRank rank);
    void BronzeClicked() { Click(TournamentRank::Bronze); }
    void SilverClicked() { Click(TournamentRank::Silver); }
    void GoldClicked() { Click(TournamentRank::Gold); }

    std::vector<Handle<UISprite>> backgrounds;
    std::vector<Handle<SceneObject>> locks;
};

// How many tickets the player has.
class TicketPanel final : public Component {
public:
    static void Describe(Description<TicketPanel>& type);
    // Lets a ticket fly between the panel and another place. Tickets that come are counted when they land, so hold the
    // amounts before.
    Routine AnimateTicket(TournamentRank flying, bool isComing, vec3 otherPlace);
    void HoldAmounts(bool areHeld) { isHeld = areHeld; }

protected:
    void Enabled() override { Update(); }
    void Update() override;

private:
    std::vector<Handle<UILabel>> amounts;
    std::vector<Handle<SceneObject>> icons;
    Handle<SceneObject> flyingTicketPrefab;
    Curve ticketAnimationCurve;
    bool isHeld = false;
};

// Where the player chooses a rank, and joins. It closes with 0 when he has joined.
class TournamentSelectView final : public UIView {
public:
    static void Describe(Description<TournamentSelectView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override { updateFiber->Start(UpdateContinuously()); }
    void ViewWillDisappear() override { StopFibers(); }
    void Destroyed() override { StopFibers(); }

private:
    void SwitchRank(TournamentRank newRank);
    void UpdateUI();
    Routine UpdateContinuously();
    Routine JoinTournament();
    static Routine ShowTicketShop(TournamentRank rank);
    void StopFibers() { joinFiber->Terminate(), updateFiber->Terminate(); }

    void InfoClicked();
    void JoinClicked();
    void TicketPanelClicked();
    void NotifyClicked();

    Handle<UIInstantiator> frame;
    Handle<UISprite> trophy, ticket;
    Handle<UILabel> timerCountdown;
    TournamentRankButtons& Ranks() const { return rankButtons->GetInstance()->Need<TournamentRankButtons>(); }
    TicketPanel& Panel() const { return ticketPanel->GetInstance()->Need<TicketPanel>(); }

    Handle<UIInstantiator> rankButtons, ticketPanel;
    Handle<SceneObject> joinablePivot, unjoinablePivot, notifyPivot, dontNotifyPivot;
    Subscription rankClicked;
    TournamentRank rank = TournamentRank::Bronze;
    std::shared_ptr<Fiber> joinFiber = std::make_shared<Fiber>(), updateFiber = std::make_shared<Fiber>();
};

// A rank that the player hasn't reached yet: (rank).
class TournamentLockedView final : public UIView {
public:
    static void Describe(Description<TournamentLockedView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> frame;
    Handle<UILabel> description, unlockLabel;
    Handle<UISprite> trophy;
};

// Tells that there are tournaments from now on: (tickets that the player has got). They fly to him before it closes.
class TournamentUnlockedView final : public UIView {
public:
    static void Describe(Description<TournamentUnlockedView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Destroyed() override { rewardFiber->Terminate(); }

private:
    void ContinueClicked();
    Routine GiveRewards();

    Handle<UILabel> title;
    Handle<SagaRewardGrid> rewardGrid;
    std::shared_ptr<Fiber> rewardFiber = std::make_shared<Fiber>();
};

// What the captain says, one after the other: (texts).
class TournamentTutorialView final : public UIView {
public:
    static void Describe(Description<TournamentTutorialView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void ContinueClicked();
    void Say(const std::string& text);

    Handle<UIInstantiator> bubble;
    Handle<SceneObject> captain;
    std::vector<std::string> steps;
    std::size_t step = 0;
};
