#pragma once

#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "liveops/offers/PiggyBankManager.h"
#include "map/MapFlow.h"
#include "map/SideMapButtons.h"
#include "platform/MapPopupManager.h"
#include "shop/ShopViewHelper.h"

struct PiggyBankClientSystem {
    std::shared_ptr<IPiggyBankProvider> piggyBankProvider;
};
struct PiggyBankClientSystemBuilder final : SystemBuilder<PiggyBankClientSystem, ShopSystem, IPlayFlowEvents> {
    PiggyBankClientSystem Build();
};

struct PiggyBankSystem {
    std::shared_ptr<PiggyBankManager> piggyBank;
};
// Joins the piggy bank with the map.
struct PiggyBankSystemBuilder final
    : SystemBuilder<PiggyBankSystem, IMainProgression, IPiggyBankProvider, IConfigurationManager, IUserSettings,
                    IInventoryManager, IAnalytics, MapFacade, IMapPopupManager,
                    ISideMapButtonControllerProviderRegistry> {
    PiggyBankSystem Build();
};
