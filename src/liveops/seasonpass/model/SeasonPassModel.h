#pragma once

#include "liveops/seasonpass/model/SeasonPassAssets.h"
#include "liveops/seasonpass/model/SeasonPassPoints.h"
#include "liveops/seasonpass/model/SeasonPassRewards.h"
#include "liveops/seasonpass/model/SeasonPassTutorial.h"

class IInventoryManager;

// All that is known of the season, without its screens.
struct SeasonPassModel {
    std::shared_ptr<SeasonPassFeatureHandler> handler;  // GetFeatureInstanceMetaData(): name, stages, offers, reminders
    std::shared_ptr<SeasonPassActivation> activation;   // IsSeasonRunning(), TimeLeft()
    std::shared_ptr<SeasonPassProgression> progression;  // points, stage, what is bought, claimed, and can be claimed
    std::shared_ptr<SeasonPassGameItemsHandler> gameItems;  // what the pass costs, and to buy it
    std::shared_ptr<SeasonPassRewardsController> rewards;   // to claim rewards and to show them; lists of them
    std::shared_ptr<SeasonPassSpecialRewardsRegistry> specialRewards;
    std::shared_ptr<SeasonPassTutorialStatusQuerier> tutorial;
    std::shared_ptr<SeasonPassPlayLevelController> playLevel;  // what a level gives
    std::shared_ptr<MapAttemptsProvider> attempts;
    std::shared_ptr<SeasonPassAssets> assets;  // AreAssetsReady()
};

// The services that the season needs.
struct SeasonPassServices {
    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IMainLevels> levels;
    std::shared_ptr<ShopItemPurchasing::IShop> shop;
    std::shared_ptr<InAppPurchase::IProducts> products;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<ITutorialPersistence> tutorialPersistence;  // null: all players count as knowing the track
};

// Registers its handler, too. Without a bundle there is nothing to download.
SeasonPassModel MakeSeasonPass(const SeasonPassServices& game, IPlayFlowEvents& playFlows,
                               std::shared_ptr<SeasonPassAssets> assets = std::make_shared<SeasonPassAssets>());
