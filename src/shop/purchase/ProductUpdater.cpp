#include "shop/purchase/ProductUpdater.h"

#include <algorithm>

#include "platform/Configuration.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "shop/purchase/IAPLogger.h"
#include "shop/purchase/Timeout.h"

namespace InAppPurchase {

ProductUpdater::ProductUpdater(std::shared_ptr<IStoreAdapter> store, std::shared_ptr<IProducts> products,
                               std::shared_ptr<IConfigurationManager> configuration)
    : store(std::move(store)), products(std::move(products)), configuration(std::move(configuration)) {
    this->products->UpdateFromConfig(*this->configuration->GetConfig<IAPConfig>());
    configurationUpdated = this->configuration->configurationUpdated.Subscribe([this] { ConfigurationUpdated(); });
}

void ProductUpdater::ConfigurationUpdated() {
    products->UpdateFromConfig(*configuration->GetConfig<IAPConfig>());
    FiberCtrl::Pool().Run(UpdateUntilAnswered(), true);
}

Routine ProductUpdater::UpdateUntilAnswered() {
    for (float pause = 2;; pause = std::min(2 * pause, 600.0f)) {
        const EnumeratorResult<Result> result;
        co_yield UpdateStoreProducts(result);
        if (result.value.Succeeded) co_return;
        co_yield FiberHelper::WaitForRealtime(pause);
    }
}

Routine ProductUpdater::UpdateStoreProducts(EnumeratorResult<Result> result) {
    co_yield store->WaitForStoreInitialization(MAX_WAIT_TIME, result);
    if (result.value.Succeeded) co_yield UpdateProducts(result);
}

Routine ProductUpdater::UpdateProducts(EnumeratorResult<Result> result) {
    if (isUpdating) {
        result.value = {.Succeeded = false, .Error = "Is already in progress of updating products."};
        co_return;
    }
    isUpdating = true;
    co_yield OnExit{[this] { isUpdating = false; }};
    const EnumeratorResult<RequestProductsResult> received;
    co_yield store->RequestProducts(received);
    if (received.value.Succeeded) products->UpdateFromStoreInfo(received.value.StoreProductsReceived);
    result.value = {received.value.Succeeded, received.value.Error};
}

Routine ProductUpdater::EnsureStoreProductsIsReceived(float maxWaitTime, EnumeratorResult<Result> result) {
    if (!products->HasStoreReadyProducts() && !isUpdating) FiberCtrl::Pool().Run(UpdateProducts({}), true);
    const Timeout timeout(maxWaitTime);
    while (!products->HasStoreReadyProducts() && isUpdating && !timeout.TimedOut()) co_yield NextFrame{};
    result.value = {.Succeeded = products->HasStoreReadyProducts()};
    if (!result.value.Succeeded)
        result.value.Error = "Timed out. Failed to request product data from In App Purchase provider.";
}

}  // namespace InAppPurchase
