#pragma once

#include "shop/IPurchaseFlow.h"
#include "ui/Dialogs.h"

namespace InAppPurchase {

// Tells the player that the store has refused, or hasn't answered yet.
Routine TellWhyNothingCame(std::shared_ptr<IDialogViewProvider> dialogs, PurchaseStatus status);

class PurchaseFlowFactory final : public IPurchaseFlowFactory {
public:
    PurchaseFlowFactory(std::shared_ptr<IStore> store, std::shared_ptr<IDialogViewProvider> dialogs)
        : store(std::move(store)), dialogs(std::move(dialogs)) {}
    std::shared_ptr<IPurchaseFlow> CreatePurchaseFlow() override;

private:
    std::shared_ptr<IStore> store;
    std::shared_ptr<IDialogViewProvider> dialogs;
};

}  // namespace InAppPurchase
