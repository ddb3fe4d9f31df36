// The dialogs of the season. One showing of each is a routine of SeasonPassViews.
#pragma once

#include <functional>

#include "liveops/seasonpass/model/SeasonPassModel.h"
#include "liveops/seasonpass/views/SeasonPassRewardsWidget.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

// What they share: the season's name on the ribbon, how long it still runs, what it promises, a way to more about it,
// and the button that most players press. A template leaves out what it has no place for.
class SeasonPassDialog : public UIView {
public:
    static void Describe(Description<SeasonPassDialog>& type);
    void Initialize(const SeasonPassModel& model, bool hasEffects);

    Event<> OnInfoClicked;
    std::function<bool()> canConfirm;  // does what the button says; the dialog stays if it couldn't

private:
    void InfoClicked() { OnInfoClicked.Raise(); }
    void ConfirmClicked();

    Handle<UIInstantiator> frame;
    Handle<UILabel> timeLeft;
    Handle<SceneObject> time;  // the clock's plate
    Handle<UISprite> pass;     // its picture, which seasons without one don't show
    // The place of the special reward, and the object that stands there in seasons without one.
    Handle<SceneObject> specialReward;
};

// The pass is for sale: alone, and for a while together with some stages.
class SeasonPassOfferView final : public SeasonPassDialog {
public:
    static void Describe(Description<SeasonPassOfferView>& type);
    void Initialize(const SeasonPassModel& model, bool hasEffects, const SeasonPassRewards& rewards, int maxLivesBefore,
                    int maxLivesNow);
    Event<> OnPurchaseBegun;  // the store asks the player now

private:
    void BuyClicked() { Buy(&SeasonPassGameItemsHandler::BuySeasonPass); }
    void BuyMoreClicked() { Buy(&SeasonPassGameItemsHandler::BuySeasonPassWithExtraStages); }
    void Buy(bool (SeasonPassGameItemsHandler::*buy)());

    Handle<UILabel> lives;
    Handle<SeasonPassRewardsWidget> rewards;
    Handle<UIInstantiator> buyButton, buyMoreButton;
    std::shared_ptr<SeasonPassGameItemsHandler> gameItems;
};

// The season is over, and something waits to be claimed.
class SeasonPassEndedView final : public SeasonPassDialog {
public:
    static void Describe(Description<SeasonPassEndedView>& type);
    void Initialize(const SeasonPassModel& model, bool hasEffects);

private:
    Handle<UILabel> passText;
    Handle<SeasonPassRewardsWidget> rewards;
};

// Thanks for the pass, and what it does for the player's lives.
class SeasonPassPurchaseRewardView final : public SeasonPassDialog {
public:
    static void Describe(Description<SeasonPassPurchaseRewardView>& type);
    void Initialize(const SeasonPassModel& model, bool hasEffects, int maxLivesBefore, int maxLivesNow);

private:
    Handle<UILabel> livesBefore, livesNow, description;
};

// What winning a level is worth.
class SeasonPassPointsInfoView final : public SeasonPassDialog {
public:
    static void Describe(Description<SeasonPassPointsInfoView>& type);
    void Initialize(const SeasonPassModel& model, bool hasEffects, const SeasonPassConfig& config);

private:
    Handle<UILabel> firstTry, secondTry, later, hard;
};
