#include "shop/InAppPurchaseSystemBuilder.h"

#include "boot/BuilderOf.h"
#include "runtime/FiberCtrl.h"
#include "shop/purchase/PlayStore.h"
#include "shop/purchase/Products.h"
#include "shop/purchase/PurchaseFlow.h"
#include "shop/purchase/Store.h"

InAppPurchaseSystem InAppPurchaseSystemBuilder::Build() {
    const auto& [configuration, settings, analytics, dialogs, lifeCycle, externalAnalytics, systemInfo, constants,
                 billing, player] = needed;
    const auto user = std::make_shared<InAppPurchase::User>(settings);
    const auto activePurchases = std::make_shared<InAppPurchase::ActivePurchases>();
    const auto completedPurchases = std::make_shared<InAppPurchase::PersistedCompletedDeferredPurchases>(player);
    const auto products = std::make_shared<InAppPurchase::Products>();
    const auto playStore = std::make_shared<InAppPurchase::PlayStore>(billing, products, user, player, activePurchases);
    const auto reporter = std::make_shared<InAppPurchase::PurchaseReports>(playStore->AnalyticsId(), analytics,
                                                                           products, externalAnalytics, systemInfo);
    const auto deferredPurchases = std::make_shared<InAppPurchase::DeferredPurchaseNotifier>(
        *playStore, *lifeCycle, user, player, activePurchases, completedPurchases, reporter);
    const auto productUpdater = std::make_shared<InAppPurchase::ProductUpdater>(playStore, products, configuration);
    const auto store = std::make_shared<InAppPurchase::Store>(playStore, productUpdater, user, player, activePurchases,
                                                              deferredPurchases, reporter);

    // All modules have subscribed to the store's events by now. The first answer contains the prices, and what was
    // bought when the game ended.
    playStore->Initialize(constants->GetConstantValue("ANDROID_PUBLIC_KEY"));
    FiberCtrl::Pool().Run(productUpdater->UpdateUntilAnswered());
    return {store,
            completedPurchases,
            deferredPurchases,
            products,
            std::make_shared<InAppPurchase::PurchaseFlowFactory>(store, dialogs, player),
            user};
}
template BuilderInfo BuilderOf<InAppPurchaseSystemBuilder>();
