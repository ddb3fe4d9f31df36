#include "liveops/offers/piggybank/PiggyBankProvider.h"

#include "levelplay/flow/PlayLevelImplementation.h"

PiggyBankProvider::PiggyBankProvider(std::shared_ptr<const ShopSystem> shopToUse, IPlayFlowEvents& playFlows)
    : shop(std::move(shopToUse)) {
    subscriptions.push_back(playFlows.PlayFlowCreated.Subscribe([this](std::shared_ptr<ICorePlayFlow> flow) {
        flow->LevelStartedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) {
            Follow(*attempt);
            return Routine();
        });
        flow->LevelWon.SubscribeForever([this](const std::shared_ptr<ILevelAttempt>&) { LevelPlayed.Raise(); });
    }));
    subscriptions.push_back(shop->shopManager->ShopItemBought.Subscribe([this](const ShopItem& bought) {
        const ShopItemIdentifier item(bought.Type);
        if (item == ShopItemIdentifier::PiggyBankOpen || item == ShopItemIdentifier::PiggyBankOffer) Bought.Raise(item);
    }));
}

void PiggyBankProvider::Follow(ILevelAttempt& attempt) {
    const auto game = std::dynamic_pointer_cast<IPlayLevelImplementation>(attempt.GameImplementation());
    const auto session = game ? game->Session() : nullptr;
    if (!session) return;
    session->Ended.SubscribeForever([this](LevelSession& ended) {
        if (ended.SessionState() == LevelSessionState::Failed) LevelPlayed.Raise();
    });
    session->InGameBoostersUsed.SubscribeForever([this] { InGameBoosterUsed.Raise(); });
}

std::string PiggyBankProvider::GetFormattedPrice(ShopItemIdentifier item) const {
    const auto sold = shop->shopManager->GetShopItem(item);
    return sold ? sold->FormattedPricePreferIAP(*shop->products) : "-";
}

Routine PiggyBankProvider::Buy(ShopItemIdentifier item, EnumeratorResult<InAppPurchase::PurchaseStatus> status) const {
    return shop->Buy(shop->shopManager->GetShopItem(item).value_or(ShopItem()), status);
}
