#pragma once

#include "shop/purchase/StoreAdapter.h"

class IConfigurationManager;

namespace InAppPurchase {

// Keeps the catalogue as the configuration and the store have it.
class ProductUpdater final : public std::enable_shared_from_this<ProductUpdater> {
public:
    // Updates the catalogue from the configuration, now and whenever that changes.
    ProductUpdater(std::shared_ptr<IStoreAdapter> store, std::shared_ptr<IProducts> products,
                   std::shared_ptr<IConfigurationManager> configuration);

    // Asks the store again and again. Its answer also tells what was paid while the game was closed.
    Routine UpdateUntilAnswered();
    // Asks the store. Fails while another request is running.
    Routine UpdateStoreProducts(EnumeratorResult<Result> result);
    // Waits until something is for sale, and asks the store if nobody does so already.
    Routine EnsureStoreProductsIsReceived(float maxWaitTime, EnumeratorResult<Result> result);

private:
    void ConfigurationUpdated();
    Routine UpdateProducts(EnumeratorResult<Result> result);

    std::shared_ptr<IStoreAdapter> store;
    std::shared_ptr<IProducts> products;
    std::shared_ptr<IConfigurationManager> configuration;
    Subscription configurationUpdated;
    bool isUpdating = false;
};

}  // namespace InAppPurchase
