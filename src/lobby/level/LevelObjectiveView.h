#pragma once

#include "levelplay/session/LevelSession.h"
#include "lobby/offers/LevelOffers.h"
#include "ui/AnimatedButton.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

// Tells the goal of the level that begins, and offers a helper for it: for a video, or for coins. Shown with the
// session; it goes after some seconds or with a tap, and closes with an ObjectiveResult.
class LevelObjectiveView final : public UIView {
public:
    static void Describe(Description<LevelObjectiveView>& type);

    static Routine Show(Handle<GameView> screen, EnumeratorResult<ObjectiveResult> result);  // one of the LevelSteps

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewGotFocus() override { isTimerPaused = false; }
    void ViewLostFocus() override { isTimerPaused = true; }
    void Disabled() override;

private:
    void ShowEndlessGoal();
    void ShowOffer();
    std::string Player() const;
    std::string WaitingGift() const;

    Routine WaitForUserInputAndAnimateOffScreen(float timeout);
    Routine ReflectVideos();
    Routine ShowVideo();
    Routine Buy();

    void OnWatchAdButtonClick();
    void OnBuyButtonClick();
    void DismissClicked() { didDismiss = true; }

    Handle<SceneObject> slideIn, freeBoostPivot, saveKittensGoalObjective;
    Handle<UILabel> amountLabel, goalLabel;
    Handle<UIElement> goalBar;
    Handle<UIInstantiator> freeBoostButtonAd, freeBoostButtonWithCoins;
    std::string rewardedVideoPlacement = "LevelObjective";

    std::shared_ptr<LevelSession> session;
    std::shared_ptr<const LevelOfferServices> offers;  // null where nothing is sold
    std::shared_ptr<Fiber> animFiber = Fiber::Of(*this), videoButtonFiber = Fiber::Of(*this);
    bool didDismiss = false, gotFreeBee = false, wasBought = false, userInputBlocked = false, isTimerPaused = false;
};
