#include "lobby/offers/DeathTriggered.h"

#include "engine/assets/Resources.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

Routine DeathTriggeredViewController::ShowView() {
    auto& view = Resources::Clone("LevelPlaying/DeathTriggeredView").Need<ContinueOfferView>();
    UIViewManager::Instance().ShowViewInstance(view);
    view.SetDescriptionText(L::Get("Don't give up on the kittens! Get the booster!"));
    const auto item = services.shop->GetShopItem(ShopItemIdentifier::ContinueAfterDeathWithBooster);
    view.SetContinueTitleAndPrice(L::Get("Play with shield"), item ? item->CurrencyPrice : 0);
    co_yield Decide(&view);
}

Routine DeathTriggeredFlow::Offer() {
    const auto offer = std::make_shared<DeathTriggeredViewController>(services);
    co_yield offer->ShowView();
    if (offer->ShouldContinue())
        co_yield ResolveContinue();
    else
        session->SetState(LevelSessionState::Failed);
}

Routine DeathTriggeredFlow::ResolveContinue() {
    co_yield UseBoughtBooster(InventoryItem::BoosterShield);
    if (!session->ShieldActive()) session->ActivateShield();
    session->ResetDeathTriggeredAfterPurchaseAndResume();
    if (session->BallQueue().BallsLeft() == 0)
        co_yield UseBoughtBooster(InventoryItem::BoosterExtraMoves);  // the level is in play again with them
    else
        session->SetState(LevelSessionState::Playing);
    ++session->Stats().BoosterContinueAfterDeathWithBooster;
}
