#pragma once

#include "liveops/seasonpass/views/SeasonPassSpotlight.h"
#include "liveops/seasonpass/views/SeasonPassTrack.h"
#include "ui/UIView.h"

// The screen of the season: its track, how long it lasts, and the way to the pass.
class SeasonPassMainView final : public UIView {
public:
    static void Describe(Description<SeasonPassMainView>& type);

    // With `isPassNew` the player sees how the locks of the pass's rewards open.
    void Initialize(SeasonPassModel model, bool hasEffects, std::shared_ptr<ITooltipListener> tooltips, bool isPassNew);
    Event<> OnInfoClicked, OnBuyPassClicked, OnProgressBarClicked;

protected:
    void ViewWillAppear() override;
    void ViewDidAppear() override;
    void ScreenSizeChanged() override { FitHeroes(); }

private:
    void InfoClicked() { OnInfoClicked.Raise(); }
    void BuyPassClicked() { OnBuyPassClicked.Raise(); }
    void ProgressBarClicked() { OnProgressBarClicked.Raise(); }
    void FitHeroes();

    Handle<UILabel> seasonNameText, timeLeft;
    Handle<SeasonPassTrack> track;
    Handle<SeasonPassSpotlight> spotlight;
    Handle<SceneObject> activateSeasonPassButton, activatedSeasonPassLabel, timer, heroes, points;
    Handle<UISprite> pass;  // in the place of the spotlight, while no reward stands there
    bool isPassNew = false;
    std::shared_ptr<Fiber> unlocking = Fiber::Of(*this);
};
