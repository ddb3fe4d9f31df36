#include "lobby/offers/ContinueOffer.h"

#include "platform/L.h"
#include "runtime/FiberHelper.h"
#include "shop/ButtonPurchase.h"
#include "ui/AnimatedButton.h"
#include "ui/UIViewManager.h"

void ContinueOfferView::Describe(Description<ContinueOfferView>& type) {
    type.Extends<ViewWithConsequences>()
        .Field("description", &ContinueOfferView::description)
        .Field("buyButton", &ContinueOfferView::buyButton)
        .Field("dismissButton", &ContinueOfferView::dismissButton)
        .Message("BuyButton", &ContinueOfferView::BuyButton)
        .Message("DismissButton", &ContinueOfferView::DismissButton);
}

void ContinueOfferView::SetContinueTitleAndPrice(std::string title, int price) {
    auto* button = buyButton->GetInstance<ButtonPurchase>();
    button->SetTitle(std::move(title));
    button->SetPrice(price);
}

void ContinueOfferView::AskForLastWord() {
    auto* button = dismissButton ? dismissButton->GetInstance<ButtonWithTitle>() : nullptr;
    if (!button) return;
    button->SetTitle(L::Get("Give up anyway"));
    button->PlayAppearAnim(0.15f);
}

Routine ContinueOffer::Decide(Handle<ContinueOfferView> view) {
    offer = view;
    const Subscription buying = view->BuyButtonClicked.Subscribe([this] {
        if (MayChoose()) Purchase();
    });
    // A player who has paid goes on with the level, even if he taps the other button while his coins still fly.
    const Subscription paying = services.shop->ShopItemBought.Subscribe([this](const ShopItem& item) {
        if (item.Type == ordered) isPaid = true;
    });
    const Subscription givingUp = view->DismissButtonClicked.Subscribe([this] {
        if (MayChoose()) closed = true;
    });
    co_yield WaitForChoice();
    if (!shouldContinue && offer && !offer->IsClosing() && services.consequences->WillAnyShow()) {
        offer->AskForLastWord();
        co_yield services.consequences->Show(offer);
        // Taps are ignored for a moment, so that the player notices what leaving costs.
        co_yield FiberHelper::Wait(0.4f);
        closed = false;
        co_yield WaitForChoice();
        co_yield services.consequences->Close(offer, shouldContinue);
    }
    if (offer) offer->Close(0);
}

// If something else closes the view, the player gives up, unless he has paid already.
Routine ContinueOffer::WaitForChoice() {
    while (!closed && offer && !offer->IsClosing()) co_yield NextFrame{};
    closed = true;
    if (isPaid) shouldContinue = true;
}

void ContinueOffer::SpendCoins(ShopItemIdentifier item) {
    ordered = item.Text();
    services.SpendCoins(
        item, offer->GetPurchaseButtonPivot(),
        [self = shared_from_this()](bool isBought) {
            if (isBought) self->KeepPlaying();
        },
        [self = shared_from_this()] { return self->closed; });
}

void ContinueOffer::KeepPlaying() { shouldContinue = closed = true; }

// ---- Around the offer

Routine ContinueFlow::Run() {
    if (view) co_yield view->WaitForBoardEffects();
    if (view) co_yield view->savedKittens->WaitForAllLanded();
    if (view && UIViewManager::Instance().GetViewLayerWithView(*view))
        co_yield Offer();
    else
        session->SetState(LevelSessionState::Failed);
}

Routine ContinueFlow::UseBoughtBooster(InventoryItem booster) {
    if (const auto& useBooster = session->Services().steps.useBooster) co_yield useBooster(booster.Text(), view);
    if (booster != InventoryItem::BoosterExtraMoves || session->SessionState() == LevelSessionState::Playing) co_return;
    session->BallQueue().ModifyBallsLeft(10, false);
    session->SetState(LevelSessionState::Playing);
}
