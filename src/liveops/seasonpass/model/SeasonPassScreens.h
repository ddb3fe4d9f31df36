// The screens of the season, as the rest of it opens them. Each ends when its view has closed, however that came about:
// by a button, by a screen of somebody else, or since the season has gone.
#pragma once

#include "runtime/Routine.h"
#include "ui/UIViewManager.h"

class SeasonPassScreens {
public:
    virtual ~SeasonPassScreens() = default;

    // `views` shows screens that open by themselves; when it is null, the view manager does. The intro comes once,
    // before the player's first look at the track.
    virtual Routine ShowIntro(IViewPresenter* views) = 0;
    // `didBuy`: the player has begun to buy the pass.
    virtual Routine ShowMainView(IViewPresenter* views, EnumeratorResult<bool> didBuy) = 0;
    virtual Routine ShowReminderIfDue(IViewPresenter* views, EnumeratorResult<bool> didBuy) = 0;
    // The season is over, and something waits to be claimed. `hasClaimed` stays false when it closes without that: it
    // comes again, and the season stays as it is.
    virtual Routine ShowEnded(IViewPresenter* views, EnumeratorResult<bool> hasClaimed) = 0;
    // Thanks the player for the pass, which he has got already.
    virtual Routine ShowPurchaseReward(IViewPresenter* views) = 0;

    // The following screens open on top of others.
    virtual Routine ShowBuyPass(EnumeratorResult<bool> didBuy) = 0;
    virtual Routine ShowInfo() = 0;
    virtual Routine ShowPointsInfo() = 0;
    virtual Routine ShowUpdateToPlay() = 0;  // a newer game is needed for this season
};
