#include "liveops/offers/piggybank/PiggyBankProvider.h"

#include "levelplay/flow/PlayLevelImplementation.h"

PiggyBankProvider::PiggyBankProvider(std::shared_ptr<IShopManager> shopToUse,
                                     std::shared_ptr<InAppPurchase::IProducts> products, IPlayFlowEvents& playFlows)
    : shop(std::move(shopToUse)), products(std::move(products)) {
    subscriptions.push_back(playFlows.PlayFlowCreated.Subscribe([this](std::shared_ptr<ICorePlayFlow> flow) {
        flow->LevelStartedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) {
            Follow(*attempt);
            return Routine();
        });
    }));
    // Who sells them gives them, and doesn't tell the shop: so what comes from there is late.
    subscriptions.push_back(shop->ShopItemBought.Subscribe([this](const ShopItem& bought) {
        const ShopItemIdentifier item(bought.Type);
        if (item == ShopItemIdentifier::PiggyBankOpen || item == ShopItemIdentifier::PiggyBankOffer)
            BoughtLate.Raise(item);
    }));
}

void PiggyBankProvider::Follow(ILevelAttempt& attempt) {
    const auto game = std::dynamic_pointer_cast<IPlayLevelImplementation>(attempt.GameImplementation());
    const auto session = game ? game->Session() : nullptr;
    if (!session) return;
    session->Ended.SubscribeForever([this](LevelSession& ended) {
        if (ended.SessionState() != LevelSessionState::Abandoned) LevelPlayed.Raise();
    });
    session->InGameBoostersUsed.SubscribeForever([this] { InGameBoosterUsed.Raise(); });
}

std::string PiggyBankProvider::GetFormattedPrice(ShopItemIdentifier item) const {
    const auto sold = shop->GetShopItem(item);
    return sold ? sold->FormattedPricePreferIAP(*products) : "-";
}

std::shared_ptr<const InAppPurchase::InAppProduct> PiggyBankProvider::GetProduct(ShopItemIdentifier item) const {
    const auto sold = shop->GetShopItem(item);
    return sold ? sold->GetInAppProduct(*products) : nullptr;
}
