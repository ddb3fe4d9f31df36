#pragma once

#include "analytics/Analytics.h"
#include "analytics/ExternalAnalytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/UserSettings.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"
#include "shop/DeferredPurchases.h"
#include "shop/IGoogleIABWrapper.h"
#include "shop/IPurchaseFlow.h"
#include "ui/Dialogs.h"

// Everything that is needed to sell for money, in front of the device's store.
struct InAppPurchaseSystem {
    std::shared_ptr<InAppPurchase::IStore> Store;
    std::shared_ptr<InAppPurchase::IPersistedCompletedDeferredPurchases> PersistedCompletedDeferredPurchases;
    std::shared_ptr<InAppPurchase::IDeferredPurchaseNotifier> DeferredPurchaseNotifier;
    std::shared_ptr<InAppPurchase::IProducts> Products;
    std::shared_ptr<InAppPurchase::IPurchaseFlowFactory> PurchaseFlowFactory;
    std::shared_ptr<InAppPurchase::IUser> User;
};
struct InAppPurchaseSystemBuilder final
    : SystemBuilder<InAppPurchaseSystem, IConfigurationManager, IUserSettings, IAnalytics, IDialogViewProvider,
                    IApplicationLifeCycleEvents, IExternalAnalytics, ISystemInfo, IConstantsProvider,
                    InAppPurchase::IGoogleIABWrapper, PresentPlayer> {
    InAppPurchaseSystem Build();
};
