#include "shop/purchase/PurchaseFlow.h"

#include "platform/L.h"
#include "shop/purchase/Store.h"

namespace InAppPurchase {

namespace {

class PurchaseFlow final : public IPurchaseFlow, public std::enable_shared_from_this<PurchaseFlow> {
public:
    PurchaseFlow(std::shared_ptr<IStore> store, std::shared_ptr<IDialogViewProvider> dialogs,
                 std::shared_ptr<PresentPlayer> player)
        : store(std::move(store)), dialogs(std::move(dialogs)), player(std::move(player)) {}

    Routine DoPurchase(std::shared_ptr<const InAppProduct> product, EnumeratorResult<PurchaseResult> result) override {
        if (store->IsSessionActive()) {
            result.value = AnotherPurchaseInProgress();
            co_return;
        }
        co_yield AskStore(std::move(product), result);
        const PurchaseStatus status = result.value.Status;
        if (status == PurchaseStatus::Failed || status == PurchaseStatus::Deferred)
            co_yield TellWhyNothingCame(dialogs, status, !player->IsBeingReplaced());
    }

private:
    Routine AskStore(std::shared_ptr<const InAppProduct> product, EnumeratorResult<PurchaseResult> result) {
        constexpr float MIN_AMOUNT_OF_PROGRESS_VIEW_TIME = 0.5f;
        const UIViewState progress = dialogs->ShowProgressView(L::Get("Please wait..."));
        co_yield OnExit{[progress] {
            if (UIView* view = progress.View()) view->Close(0);
        }};
        co_yield Wait{MIN_AMOUNT_OF_PROGRESS_VIEW_TIME};
        co_yield store->Purchase(std::move(product), result);
    }

    std::shared_ptr<IStore> store;
    std::shared_ptr<IDialogViewProvider> dialogs;
    std::shared_ptr<PresentPlayer> player;
};

}  // namespace

Routine TellWhyNothingCame(std::shared_ptr<IDialogViewProvider> dialogs, PurchaseStatus status, bool isHisGameHere) {
    const bool mayCome = status == PurchaseStatus::Deferred;
    co_yield dialogs
        ->ShowMessageBox(L::Get(mayCome ? "Not there yet" : "Nothing was bought"),
                         L::Get(mayCome         ? "It's yours as soon as the store confirms it."
                                : isHisGameHere ? "The store couldn't complete the purchase. Please try again later."
                                                : "Your own game isn't here yet. Please try again later."),
                         L::Get("OK"))
        .WaitForClose();
}

std::shared_ptr<IPurchaseFlow> PurchaseFlowFactory::CreatePurchaseFlow() {
    return std::make_shared<PurchaseFlow>(store, dialogs, player);
}

}  // namespace InAppPurchase
