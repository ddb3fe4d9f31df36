#pragma once

#include "cloud/sync/PresentPlayer.h"
#include "shop/IPurchaseFlow.h"
#include "ui/Dialogs.h"

namespace InAppPurchase {

// Tells the player that the store has refused, or hasn't answered yet, or that his own game has to come first.
Routine TellWhyNothingCame(std::shared_ptr<IDialogViewProvider> dialogs, PurchaseStatus status,
                           bool isHisGameHere = true);

class PurchaseFlowFactory final : public IPurchaseFlowFactory {
public:
    PurchaseFlowFactory(std::shared_ptr<IStore> store, std::shared_ptr<IDialogViewProvider> dialogs,
                        std::shared_ptr<PresentPlayer> player)
        : store(std::move(store)), dialogs(std::move(dialogs)), player(std::move(player)) {}
    std::shared_ptr<IPurchaseFlow> CreatePurchaseFlow() override;

private:
    std::shared_ptr<IStore> store;
    std::shared_ptr<IDialogViewProvider> dialogs;
    std::shared_ptr<PresentPlayer> player;
};

}  // namespace InAppPurchase
