#include "shop/DeferredPurchasesPopup.h"

#include "base/Lists.h"
#include "platform/MapPopup.h"
#include "shop/views/DeferredPurchaseView.h"
#include "ui/UIViewManager.h"

using namespace InAppPurchase;

namespace {

Routine ShowAll(std::shared_ptr<IPersistedCompletedDeferredPurchases> purchases) {
    const std::vector<CompletedDeferredPurchase> all = purchases->GetCompletedDeferredPurchases();
    std::vector<ItemAmount> later;
    for (const CompletedDeferredPurchase& purchase : all) AppendTo(later, purchase.RewardsGiven);
    for (const CompletedDeferredPurchase& purchase : all) {
        later.erase(later.begin(), later.begin() + std::ssize(purchase.RewardsGiven));
        const auto state = UIViewManager::Instance().ShowView<DeferredPurchaseView>(purchase, later);
        purchases->DeleteCompletedDeferredPurchase(purchase);
        co_yield state.WaitForClose();
    }
}

}  // namespace

std::shared_ptr<IMapPopup> MakeDeferredPurchasesPopup(
    const std::shared_ptr<IPersistedCompletedDeferredPurchases>& purchases) {
    return std::make_shared<MapPopup>("VisualDeferredPurchasesPopup", [=](int, MapPopupFlow& flow) {
        if (!purchases->GetCompletedDeferredPurchases().empty()) flow.AddPopup(ShowAll(purchases));
    });
}
