#pragma once

#include "analytics/Tooltips.h"
#include "cloud/sync/IAccount.h"
#include "content/DeviceTier.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "liveops/features/LiveVersion.h"
#include "liveops/seasonpass/model/SeasonPassAssets.h"
#include "liveops/seasonpass/model/SeasonPassPoints.h"
#include "liveops/seasonpass/model/SeasonPassRewards.h"
#include "liveops/seasonpass/views/SeasonPassTutorial.h"

// What the season's parts, and its screens, ask.
struct SeasonPassServices {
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

    // Of the game.
    std::shared_ptr<IFeatureManager> features;  // Save() after a record was changed in place
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IMainLevels> levels;
    std::shared_ptr<ShopItemPurchasing::IShop> shop;
    std::shared_ptr<InAppPurchase::IProducts> products;
    std::shared_ptr<IConfigurationManager> configuration;  // SeasonPassConfig, LivesConfig
    std::shared_ptr<ILivesManager> lives;
    // These may be null: screens do without them in samples and tests.
    std::shared_ptr<IAccount> account;
    std::shared_ptr<ILiveVersionManager> liveVersion;
    std::shared_ptr<IDeviceTier> deviceTier;
    std::shared_ptr<ITooltipListener> tooltips;
    std::shared_ptr<ITutorialPersistence> tutorialPersistence;
};

// Makes the season's own parts from those of the game, and registers its handler. Without a bundle there is nothing to
// download.
SeasonPassServices MakeSeasonPass(SeasonPassServices game, IPlayFlowEvents& playFlows,
                                  std::shared_ptr<SeasonPassAssets> assets = std::make_shared<SeasonPassAssets>());
