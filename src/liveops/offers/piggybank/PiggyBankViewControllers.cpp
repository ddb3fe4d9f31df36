#include "liveops/offers/piggybank/PiggyBankViewControllers.h"

#include "ui/UIViewManager.h"

using InAppPurchase::PurchaseStatus;

namespace {

// After a purchase that has failed, the button works again. After a late one it stays off, so that nobody pays twice.
template <class View>
void PurchaseEnded(const Handle<View>& view, PurchaseStatus status) {
    if (status != PurchaseStatus::Succeeded && status != PurchaseStatus::Deferred && view && !view->IsClosing())
        view->PurchaseCancelled();
}

}  // namespace

// ---- The bank

Routine PiggyBankViewController::Run() {
    const auto shown = UIViewManager::Instance().ShowView<PiggyBankView>();
    view = shown.View();
    subscriptions.push_back(view->OpenButtonClicked.Subscribe([this] { OpenClicked(); }));
    subscriptions.push_back(view->TutorialButtonClicked.Subscribe(
        [this] { tutorial->Start(std::make_shared<PiggyBankTutorialViewController>(manager)); }));
    // This event comes in the same step as the coins, so the bar of coins can wait for those that fly.
    subscriptions.push_back(manager->Opened.Subscribe([this](int coins) {
        if (view && !view->IsClosing()) emptying->Start(view->AnimateEmptying(coins));
    }));
    view->Initialize(manager);
    co_yield shown.WaitForClose();
}

void PiggyBankViewController::OnExit() {
    subscriptions.clear();
    tutorial->Terminate();
    emptying->Terminate();
}

void PiggyBankViewController::OpenClicked() {
    // The bank may have changed on another device. The screen shows that first, so that nobody pays for an empty bank
    // or a free opening.
    if (manager->GetCurrentState() != view->ShownState()) return view->Initialize(manager);
    if (manager->GetCurrentState() == PiggyBankManager::PiggyBankState::FreeOpening)
        manager->ClaimContent(false);
    else
        manager->Purchase(ShopItemIdentifier::PiggyBankOpen,
                          [view = view](PurchaseStatus status) { PurchaseEnded(view, status); });
}

// ---- The offer

Routine PiggyBankOfferViewController::Run() {
    const auto shown = UIViewManager::Instance().ShowView<PiggyBankOfferView>();
    view = shown.View();
    subscriptions.push_back(view->BuyOfferClicked.Subscribe([this] { BuyClicked(); }));
    subscriptions.push_back(manager->OfferGiven.Subscribe([this] {
        if (view && !view->IsClosing()) fiber->Start(view->AnimateItemsToInventory(manager->Config()->OfferItems));
    }));
    view->Initialize(*manager);
    co_yield shown.WaitForClose();
}

void PiggyBankOfferViewController::OnExit() {
    subscriptions.clear();
    fiber->Terminate();
}

void PiggyBankOfferViewController::BuyClicked() {
    manager->Purchase(ShopItemIdentifier::PiggyBankOffer,
                      [view = view](PurchaseStatus status) { PurchaseEnded(view, status); });
}

// ---- How it works

Routine PiggyBankTutorialViewController::Run() {
    const auto shown = UIViewManager::Instance().ShowView<PiggyBankTutorialView>();
    shown->Initialize(*manager);
    co_yield shown.WaitForClose();
}
