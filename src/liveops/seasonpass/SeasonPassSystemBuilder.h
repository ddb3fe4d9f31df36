#pragma once

#include <memory>

#include "ads/Placements.h"
#include "analytics/Analytics.h"
#include "analytics/Tooltips.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "content/AutomaticAssetBundles.h"
#include "content/DeviceTier.h"
#include "content/ViewAssetBundles.h"
#include "inventory/GameItems.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/flow/QuitConsequences.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/features/LiveVersion.h"
#include "liveops/seasonpass/SeasonPass.h"
#include "liveops/seasonpass/SeasonPassActivation.h"
#include "liveops/seasonpass/SeasonPassProgression.h"
#include "liveops/seasonpass/SeasonPassSpecialRewards.h"
#include "map/SideMapButtons.h"
#include "platform/Configuration.h"
#include "platform/MapNews.h"
#include "presentation/ViewTutorials.h"
#include "shop/IShop.h"
#include "shop/IShopManager.h"
#include "shop/InAppProduct.h"

struct SeasonPassSystem {
    std::shared_ptr<SeasonPassFeatureHandler> featureHandler;
    std::shared_ptr<SeasonPassActivation> activation;
    std::shared_ptr<SeasonPassProgression> progression;
    std::shared_ptr<SeasonPassSpecialRewardsRegistry> specialRewards;
    std::shared_ptr<ISeasonPassMapButtonTokensPlacement> tokensPlacement;
};
// Registers all of it: with the feature manager, the shop, levels, the map and its placements.
struct SeasonPassSystemBuilder final
    : SystemBuilder<SeasonPassSystem, IFeatureManager, IConfigurationManager, IUserSettings, IInventoryManager,
                    IMainLevels, IPlayFlowEvents, ILivesManager, IShopManager, ShopItemPurchasing::IShop,
                    InAppPurchase::IProducts, ISupportedGameItemsRegistry, IPlacementRunnableRegistry,
                    ISideMapButtonControllerProviderRegistry, ISideButtonsAreaLifecycleHandler,
                    IQuitConsequencesController, IExistenceQuerier, IAssetsDownloaderFactory,
                    ITutorialConditionRegistry, ITutorialPersistence, IAccount, ILiveVersionManager, IDeviceTier,
                    ITooltipListener, IAnalytics, MapNews, IConstantsProvider> {
    SeasonPassSystem Build();
};
