#include "liveops/seasonpass/views/SeasonPassViews.h"

// season-views: fill these in, each in a file of its own.
Routine SeasonPassViews::ShowIntro(IViewPresenter*) { return {}; }
Routine SeasonPassViews::ShowReminderIfDue(IViewPresenter*, EnumeratorResult<bool>) { return {}; }
Routine SeasonPassViews::ShowEnded(IViewPresenter*, EnumeratorResult<bool>) { return {}; }
Routine SeasonPassViews::ShowPurchaseReward(IViewPresenter*) { return {}; }
Routine SeasonPassViews::ShowBuyPass(EnumeratorResult<bool>) { return {}; }
Routine SeasonPassViews::ShowInfo() { return {}; }
Routine SeasonPassViews::ShowPointsInfo() { return {}; }
Routine SeasonPassViews::ShowUpdateToPlay() { return {}; }

QuitConsequencesDisplay& CreateSeasonPassQuitConsequencesDisplay(int, int) { Fail("there is no display yet"); }
