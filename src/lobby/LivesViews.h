// The dialogs around lives: for players who have none left, who want to know when the next one comes, or who were given
// some.
#pragma once

#include "ads/IRewardedVideoPresenter.h"
#include "inventory/InventoryItem.h"
#include "inventory/LivesOverlay.h"
#include "lobby/lives/HeartFan.h"
#include "ui/Instantiator.h"

class LivesView : public UIView {
public:
    static void Describe(Description<LivesView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;  // (whether a tournament's lives are meant)
    void ViewWillAppear() override;
    void ViewGotFocus() override;
    void ViewLostFocus() override;
    void Update() override;

    bool isTournament = false;
    InventoryItem Life() const { return isTournament ? InventoryItem::TournamentLife : InventoryItem::Life; }
    int Lives() const;
    int MostLives() const;  // up to how many lives come back by themselves
    Handle<LivesOverlay> livesOverlay;

private:
    void ButtonAskFriendsClicked();

    Handle<SceneObject> askFriendsButton;  // hidden without a social network
    Handle<UILabel> timerLabel;
    Handle<SceneObject> timerPivot;  // shown while a life comes back
    Handle<SceneObject> allThere;    // shown otherwise; may be missing
    Handle<HeartFan> hearts;
};

// Closes with 1 when the player got lives, which the level then begins with.
class NoMoreLivesView final : public LivesView {
public:
    static void Describe(Description<NoMoreLivesView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Update() override;

private:
    bool IsTooLate() const;  // the tournament has ended, and its lives are of no use any more
    void BuyLives();
    void WatchVideoGetFreeLives();
    static Routine WatchVideo(Handle<NoMoreLivesView> view, std::shared_ptr<IRewardedVideoPresenter> videos);

    Handle<UILabel> title;
    Handle<Instantiator> cat;
    Handle<UIInstantiator> buyButton, watchVideoButton;
    std::shared_ptr<IRewardedVideoPresenter> videos;  // null where none gives a life
    bool isBuying = false, isWatching = false, hasLives = false;
    Subscription paid;
};

// For players who still have lives. Now and then they can also send some to friends.
class GetMoreLivesView final : public LivesView {
public:
    static void Describe(Description<GetMoreLivesView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Update() override;

private:
    void SendLivesClicked();

    Handle<UIInstantiator> sendLivesButton;
};

// Shows lives on their way to the bar, which the inventory has already: (how many).
class ReceivedLivesView final : public UIView {
public:
    static void Describe(Description<ReceivedLivesView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void ClaimClicked();

    Handle<SceneObject> LifeAnimationStartPivot;
    Handle<UILabel> label;
    int numLives = 0;
    bool isClaimed = false;
};
