// The season pass: a month of small presents for playing, and more of them for who buys the pass. Levels that are won
// for the first time give points, points reach stages, and each stage has a free reward and one of the pass.
#pragma once

#include "ads/Placements.h"
#include "analytics/Tooltips.h"
#include "cloud/sync/IAccount.h"
#include "content/DeviceTier.h"
#include "content/ViewAssetBundles.h"
#include "inventory/ILivesManager.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/flow/QuitConsequences.h"
#include "liveops/features/LiveVersion.h"
#include "liveops/seasonpass/SeasonPassProgression.h"
#include "map/SideMapButtons.h"
#include "presentation/ViewTutorials.h"
#include "shop/IShop.h"

// The badge of new points on the map's button.
class ISeasonPassMapButtonTokensPlacement {
public:
    virtual ~ISeasonPassMapButtonTokensPlacement() = default;
    virtual void UpdateLastKnownPoints() = 0;  // the player knows of those that he has: they don't fly any more
};

struct SeasonPassSystem {
    std::shared_ptr<SeasonPassFeatureHandler> featureHandler;
    std::shared_ptr<SeasonPassActivation> activation;
    std::shared_ptr<SeasonPassProgression> progression;
    std::shared_ptr<SeasonPassSpecialRewardsRegistry> specialRewards;
    std::shared_ptr<ISeasonPassMapButtonTokensPlacement> tokensPlacement;
};
// Registers all of it: with the feature manager, the shop, levels, the map and its placements.
class SeasonPassSystemBuilder final
    : public SystemBuilder<SeasonPassSystem, IFeatureManager, IConfigurationManager, IUserSettings, IInventoryManager,
                           IMainLevels, IPlayFlowEvents, ILivesManager, IShopManager, ShopItemPurchasing::IShop,
                           InAppPurchase::IProducts, ISupportedGameItemsRegistry, IPlacementRunnableRegistry,
                           ISideMapButtonControllerProviderRegistry, ISideButtonsAreaLifecycleHandler,
                           IQuitConsequencesController, IExistenceQuerier, IAssetsDownloaderFactory,
                           ITutorialConditionRegistry, ITutorialPersistence, IAccount, ILiveVersionManager, IDeviceTier,
                           ITooltipListener, IAnalytics> {
public:
    using SystemBuilder::SystemBuilder;
    SeasonPassSystem Build() override;
};
