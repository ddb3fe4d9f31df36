#pragma once

#include "platform/MapPopups.h"
#include "shop/DeferredPurchases.h"

// Tells the player on the map what late purchases have brought him, each once.
class VisualDeferredPurchasesPopup final : public IMapPopup {
public:
    explicit VisualDeferredPurchasesPopup(
        std::shared_ptr<InAppPurchase::IPersistedCompletedDeferredPurchases> purchases)
        : purchases(std::move(purchases)) {}

    std::string_view Name() const override { return "VisualDeferredPurchasesPopup"; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override;

private:
    std::shared_ptr<InAppPurchase::IPersistedCompletedDeferredPurchases> purchases;
};
