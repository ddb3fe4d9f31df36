#pragma once

#include "ads/Placements.h"
#include "liveops/seasonpass/model/SeasonPassModel.h"
#include "liveops/seasonpass/model/SeasonPassScreens.h"

class ILivesManager;

// Begins and ends seasons where the configuration's placements have "SeasonPassActivation": on the map, where screens
// may come. A season doesn't end by its clock: what the player has earned reaches him first.
class SeasonPassLifecycleController final : public IPlacementRunnableNoBreak,
                                            public std::enable_shared_from_this<SeasonPassLifecycleController> {
public:
    SeasonPassLifecycleController(SeasonPassModel model, std::shared_ptr<SeasonPassSupportedGameItems> tickets,
                                  std::shared_ptr<SeasonPassScreens> screens, IUserSettings& settings,
                                  std::shared_ptr<IConfigurationManager> configuration,
                                  std::shared_ptr<ILivesManager> lives);

    std::string ID() const override { return "SeasonPassActivation"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator> views) override {
        return Follow(shared_from_this(), std::move(views));
    }

private:
    static Routine Follow(std::shared_ptr<SeasonPassLifecycleController> self,
                          std::shared_ptr<IPlacementViewMediator> views);
    static Routine ThankBuyer(std::shared_ptr<SeasonPassLifecycleController> self);

    void LoadAssets() const;  // for the season that runs
    bool IsOver() const;
    Routine End(std::shared_ptr<IPlacementViewMediator> views);
    Routine Thank(IViewPresenter* views);
    void PassPurchased();
    void UpdateLives();

    SeasonPassModel model;
    std::shared_ptr<SeasonPassSupportedGameItems> tickets;
    std::shared_ptr<SeasonPassScreens> screens;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<ILivesManager> lives;
    bool owesThanks = false;  // for a pass that came while nobody waited for it
    std::shared_ptr<Fiber> thanks = std::make_shared<Fiber>();
    std::vector<Subscription> subscriptions;
};
