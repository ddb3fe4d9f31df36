// The screens of the season, and what they bring to the map and to its placements.
#pragma once

#include "ads/Placements.h"
#include "levelplay/flow/QuitConsequences.h"
#include "liveops/seasonpass/SeasonPass.h"
#include "liveops/seasonpass/model/SeasonPassFlow.h"
#include "liveops/seasonpass/model/SeasonPassScreens.h"
#include "liveops/seasonpass/model/SeasonPassServices.h"
#include "map/SideMapButtons.h"

class SeasonPassDialog;

class SeasonPassViews final : public SeasonPassScreens, public std::enable_shared_from_this<SeasonPassViews> {
public:
    explicit SeasonPassViews(SeasonPassServices given) : services(std::move(given)) {
        purchased = services.progression->SeasonPassPurchased.Subscribe([this] { isPassNew = true; });
    }

    Routine ShowMainView(IViewPresenter* views, EnumeratorResult<bool> didBuy) override;

    Routine ShowIntro(IViewPresenter* views) override;
    Routine ShowReminderIfDue(IViewPresenter* views, EnumeratorResult<bool> didBuy) override;
    Routine ShowEnded(IViewPresenter* views, EnumeratorResult<bool> hasClaimed) override;
    Routine ShowPurchaseReward(IViewPresenter* views) override;
    Routine ShowBuyPass(EnumeratorResult<bool> didBuy) override;
    Routine ShowInfo() override;
    Routine ShowPointsInfo() override;
    Routine ShowUpdateToPlay() override;

private:
    Routine Show(IViewPresenter* views, Handle<SeasonPassDialog> dialog, std::function<bool()> isTrue = {});
    template <class T>
    Routine ShowDialog(IViewPresenter* views, const char* name);
    Routine Offer(IViewPresenter* views, std::string name, SeasonPassRewards rewards, EnumeratorResult<bool> didBuy);

    SeasonPassServices services;
    bool isPassNew = false;  // the next main view opens the locks of its rewards
    Subscription purchased;
};

// "SeasonPassMainView": after a level it brings the intro, the track when it is due, and else a reminder.
std::shared_ptr<IPlacementRunnable> MakeSeasonPassMainViewRunnable(SeasonPassServices services,
                                                                   std::shared_ptr<SeasonPassScreens> screens,
                                                                   IPlayFlowEvents& playFlows);

// The button beside the map, and the runnable "SeasonPassTokens" that lets new points fly to it.
std::shared_ptr<ISeasonPassMapButtonTokensPlacement> JoinSeasonPassMapButton(
    SeasonPassServices services, std::shared_ptr<SeasonPassFlow> flow,
    ISideMapButtonControllerProviderRegistry& sideButtons, ISideButtonsAreaLifecycleHandler& buttonEvents,
    IPlacementRunnableRegistry& placements);

// For who gives up a level: the points that it gives now, and those that the next attempt gives.
QuitConsequencesDisplay& CreateSeasonPassQuitConsequencesDisplay(int pointsNow, int pointsNextTime);
