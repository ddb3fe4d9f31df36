#pragma once

#include "shop/purchase/StoreAdapter.h"

class IConfigurationManager;

namespace InAppPurchase {

// Keeps the catalogue as the configuration and the store have it.
class ProductUpdater final : public std::enable_shared_from_this<ProductUpdater> {
public:
    // Takes over the configuration now and whenever it changes.
    ProductUpdater(std::shared_ptr<IStoreAdapter> store, std::shared_ptr<IProducts> products,
                   std::shared_ptr<IConfigurationManager> configuration);

    // Fails while another request runs.
    Routine UpdateStoreProducts(EnumeratorResult<Result> result);
    // Asks unless somebody does already, until something is for sale.
    Routine EnsureStoreProductsIsReceived(float maxWaitTime, EnumeratorResult<Result> result);

private:
    void ConfigurationUpdated();
    Routine UpdateWithRetries();
    Routine UpdateProducts(EnumeratorResult<Result> result);

    std::shared_ptr<IStoreAdapter> store;
    std::shared_ptr<IProducts> products;
    std::shared_ptr<IConfigurationManager> configuration;
    Subscription configurationUpdated;
    bool isUpdating = false, isRetrying = false;
};

}  // namespace InAppPurchase
