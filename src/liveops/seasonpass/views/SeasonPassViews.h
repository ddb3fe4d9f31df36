// The screens of the season, and what they bring to the map and to its placements.
#pragma once

#include "ads/Placements.h"
#include "analytics/Tooltips.h"
#include "cloud/sync/IAccount.h"
#include "content/DeviceTier.h"
#include "levelplay/flow/QuitConsequences.h"
#include "liveops/features/LiveVersion.h"
#include "liveops/seasonpass/SeasonPass.h"
#include "liveops/seasonpass/model/SeasonPassFlow.h"
#include "liveops/seasonpass/model/SeasonPassModel.h"
#include "liveops/seasonpass/model/SeasonPassScreens.h"
#include "map/SideMapButtons.h"
#include "platform/MapNews.h"

class SeasonPassDialog;

class SeasonPassViews final : public SeasonPassScreens, public std::enable_shared_from_this<SeasonPassViews> {
public:
    // All of these may be null.
    struct Services {
        std::shared_ptr<IAccount> account;
        std::shared_ptr<ILiveVersionManager> liveVersion;
        std::shared_ptr<IDeviceTier> deviceTier;
        std::shared_ptr<ITooltipListener> tooltips;
    };
    SeasonPassViews(SeasonPassModel given, std::shared_ptr<IConfigurationManager> configuration, Services services)
        : model(std::move(given)), configuration(std::move(configuration)), services(std::move(services)) {
        purchased = model.progression->SeasonPassPurchased.Subscribe([this] { isPassNew = true; });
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
    std::pair<int, int> MaxLives() const;  // without the pass, and with it
    Routine Show(IViewPresenter* views, Handle<SeasonPassDialog> dialog, std::function<bool()> isTrue = {});
    template <class T, class... About>
    Routine ShowDialog(IViewPresenter* views, const char* name, const About&... about);
    Routine Offer(IViewPresenter* views, std::string name, SeasonPassRewards rewards, EnumeratorResult<bool> didBuy);

    // Slow devices show fewer effects.
    bool HasEffects() const {
        return !services.deviceTier || services.deviceTier->GetTier().CurrentTier != Tier::TierType::Low;
    }

    SeasonPassModel model;
    std::shared_ptr<IConfigurationManager> configuration;
    Services services;
    bool isPassNew = false;  // the next main view opens the locks of its rewards
    Subscription purchased;
};

// "SeasonPassMainView": after a level it brings the track when it is due, and else a reminder.
std::shared_ptr<IPlacementRunnable> MakeSeasonPassMainViewRunnable(SeasonPassModel model,
                                                                   std::shared_ptr<SeasonPassFlow> flow,
                                                                   std::shared_ptr<SeasonPassScreens> screens,
                                                                   std::shared_ptr<MapNews> news,
                                                                   std::shared_ptr<IAccount> account,  // may be null
                                                                   IPlayFlowEvents& playFlows);

// The button beside the map, and the runnable "SeasonPassTokens" that lets new points fly to it.
std::shared_ptr<ISeasonPassMapButtonTokensPlacement> JoinSeasonPassMapButton(
    SeasonPassModel model, std::shared_ptr<SeasonPassFlow> flow, IUserSettings& settings, IAccount* account,
    ISideMapButtonControllerProviderRegistry& sideButtons, ISideButtonsAreaLifecycleHandler& buttonEvents,
    IPlacementRunnableRegistry& placements);

// Tells a player who gives up a level which points it gives now, and which the next attempt gives.
QuitConsequencesDisplay& CreateSeasonPassQuitConsequencesDisplay(int pointsNow, int pointsNextTime);
