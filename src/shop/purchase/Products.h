#pragma once

#include "shop/InAppProduct.h"

namespace InAppPurchase {

class Products final : public IProducts {
public:
    std::shared_ptr<const InAppProduct> GetProductFromIdentifier(std::string_view identifier) const override;
    bool HasStoreReadyProducts() const override { return !storeReady.empty(); }
    std::vector<std::shared_ptr<const InAppProduct>> GetConfigDefinedProducts() const override;

    void UpdateFromConfig(const IAPConfig& config) override;
    void UpdateFromStoreInfo(const std::vector<ProductStoreInfo>& storeInfos) override;

private:
    std::vector<std::shared_ptr<InAppProduct>> configDefined, storeReady;  // in the configuration's order
};

}  // namespace InAppPurchase
