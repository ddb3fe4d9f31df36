#include "liveops/offers/piggybank/PiggyBankViewControllers.h"

#include "ui/UIViewManager.h"

using InAppPurchase::PurchaseStatus;

// ---- The bank

Routine PiggyBankViewController::Run() {
    const auto shown = UIViewManager::Instance().ShowView<PiggyBankView>();
    view = shown.View();
    clicks.push_back(view->OpenButtonClicked.Subscribe([this] { OpenClicked(); }));
    clicks.push_back(view->TutorialButtonClicked.Subscribe(
        [this] { tutorial->Start(std::make_shared<PiggyBankTutorialViewController>(manager)); }));
    view->Initialize(manager);
    co_yield shown.WaitForClose();
}

void PiggyBankViewController::OnExit() {
    clicks.clear();
    paidLate.End();
    tutorial->Terminate();
    emptying->Terminate();
}

void PiggyBankViewController::OpenClicked() {
    const int coins = manager->CollectedCoins();
    if (manager->GetCurrentState() == PiggyBankManager::PiggyBankState::FreeOpening) {
        manager->ClaimContent(false);
        Empty(coins);
    } else {
        manager->Purchase(ShopItemIdentifier::PiggyBankOpen, [self = shared_from_this(), coins](PurchaseStatus status) {
            self->PurchaseEnded(status, coins);
        });
    }
}

void PiggyBankViewController::PurchaseEnded(PurchaseStatus status, int coins) {
    if (!view || view->IsClosing()) return;
    if (status == PurchaseStatus::Succeeded) {
        Empty(coins);
    } else if (status == PurchaseStatus::Deferred) {
        // It may still be paid while the player looks at it.
        paidLate = manager->ContentUpdated.Subscribe([this, coins] {
            if (manager->CollectedCoins() == 0) Empty(coins);
        });
    } else {
        view->PurchaseCancelled();
    }
}

// In the step in which the coins were given: so the bar of coins waits for those that fly.
void PiggyBankViewController::Empty(int coins) {
    paidLate.End();
    emptying->Start(view->AnimateEmptying(coins));
}

// ---- The offer

Routine PiggyBankOfferViewController::Run() {
    const auto shown = UIViewManager::Instance().ShowView<PiggyBankOfferView>();
    view = shown.View();
    clicked = view->BuyOfferClicked.Subscribe([this] {
        manager->Purchase(ShopItemIdentifier::PiggyBankOffer,
                          [self = shared_from_this()](PurchaseStatus status) { self->PurchaseEnded(status); });
    });
    view->Initialize(*manager);
    co_yield shown.WaitForClose();
}

void PiggyBankOfferViewController::PurchaseEnded(PurchaseStatus status) {
    if (!view || view->IsClosing()) return;
    if (status == PurchaseStatus::Succeeded)
        fiber->Start(view->AnimateItemsToInventory(manager->Config()->OfferItems));
    else if (status != PurchaseStatus::Deferred)
        view->PurchaseCancelled();
}

// ---- How it works

Routine PiggyBankTutorialViewController::Run() {
    const auto shown = UIViewManager::Instance().ShowView<PiggyBankTutorialView>();
    shown->Initialize(*manager);
    co_yield shown.WaitForClose();
}
