#include "shop/purchase/PurchaseFlow.h"

#include "platform/L.h"
#include "shop/purchase/Store.h"

namespace InAppPurchase {

namespace {

class PurchaseFlow final : public IPurchaseFlow, public std::enable_shared_from_this<PurchaseFlow> {
public:
    PurchaseFlow(std::shared_ptr<IStore> store, std::shared_ptr<IDialogViewProvider> dialogs)
        : store(std::move(store)), dialogs(std::move(dialogs)) {}

    Routine DoPurchase(std::shared_ptr<const InAppProduct> product, EnumeratorResult<PurchaseResult> result) override {
        constexpr float MIN_AMOUNT_OF_PROGRESS_VIEW_TIME = 0.5f;
        if (store->IsSessionActive()) {
            result.value = AnotherPurchaseInProgress();
            co_return;
        }
        const UIViewState progress = dialogs->ShowProgressView(L::Get("Please wait..."));
        co_yield OnExit{[progress] {
            if (UIView* view = progress.View()) view->Close(0);
        }};
        co_yield Wait{MIN_AMOUNT_OF_PROGRESS_VIEW_TIME};
        co_yield store->Purchase(std::move(product), result);
    }

private:
    std::shared_ptr<IStore> store;
    std::shared_ptr<IDialogViewProvider> dialogs;
};

}  // namespace

std::shared_ptr<IPurchaseFlow> PurchaseFlowFactory::CreatePurchaseFlow() {
    return std::make_shared<PurchaseFlow>(store, dialogs);
}

}  // namespace InAppPurchase
