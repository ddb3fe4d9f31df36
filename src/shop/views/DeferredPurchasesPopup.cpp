#include "shop/DeferredPurchasesPopup.h"

#include "shop/views/DeferredPurchaseView.h"
#include "ui/UIViewManager.h"

using namespace InAppPurchase;

namespace {

Routine ShowAll(std::shared_ptr<IPersistedCompletedDeferredPurchases> purchases) {
    for (const CompletedDeferredPurchase& purchase : purchases->GetCompletedDeferredPurchases()) {
        const auto state = UIViewManager::Instance().ShowView<DeferredPurchaseView>(purchase);
        purchases->DeleteCompletedDeferredPurchase(purchase);
        co_yield state.WaitForClose();
    }
}

}  // namespace

void VisualDeferredPurchasesPopup::TryShowPopup(int, MapPopupFlow& flow) {
    if (!purchases->GetCompletedDeferredPurchases().empty()) flow.AddPopup(ShowAll(purchases));
}
