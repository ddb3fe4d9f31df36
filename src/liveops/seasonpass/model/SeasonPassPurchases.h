// The pass is bought for money, alone or together with some stages.
#pragma once

#include <functional>

#include "liveops/seasonpass/SeasonPassProgression.h"
#include "shop/IShop.h"
#include "shop/InAppProduct.h"

class SeasonPassGameItemsHandler final : public std::enable_shared_from_this<SeasonPassGameItemsHandler> {
public:
    SeasonPassGameItemsHandler(std::shared_ptr<SeasonPassFeatureHandler> handler,
                               std::shared_ptr<SeasonPassActivation> activation,
                               std::shared_ptr<SeasonPassProgression> progression,
                               std::shared_ptr<ShopItemPurchasing::IShop> shop,
                               std::shared_ptr<InAppPurchase::IProducts> products)
        : handler(std::move(handler)),
          activation(std::move(activation)),
          progression(std::move(progression)),
          shop(std::move(shop)),
          products(std::move(products)) {}

    using Product = std::shared_ptr<const InAppPurchase::InAppProduct>;
    // What can be bought now, with its FormattedPrice(). When it is null, hide the button: the player has the pass
    // already, or no stages are offered at the moment.
    Product GetSeasonPass() const;
    Product GetSeasonPassWithExtraStages() const;

    // Starts buying the pass; the store asks the player. False when it can't be bought now, or another purchase is
    // running. SeasonPassPurchased is raised after the payment. Close the view that has sold the pass then. The thanks
    // and a new main view come by themselves. Who has paid for a pass late gets that one, and doesn't pay again.
    bool BuySeasonPass() { return Buy(GetSeasonPass(), "BuySeasonPass"); }
    bool BuySeasonPassWithExtraStages() { return Buy(GetSeasonPassWithExtraStages(), "BuySeasonPassExtraStages"); }
    bool IsBuying() const { return isBuying; }
    // Whether the player was at the store since the game was started. He may have paid, and the store only confirms it
    // later, so he isn't reminded of the pass any more.
    bool WasAtStore() const { return wasAtStore; }
    // What a product with this full name gives now: the pass, and the points up to the last of its stages.
    std::vector<GameItem> ItemsOf(const std::string& product) const;

    // Gives rewards, for nothing, and calls `note` in the same step. False, and nothing happens, while another purchase
    // runs.
    bool Purchase(const SeasonPassRewards& rewards, std::function<void()> note);
    // Gives what was paid late or before the game was closed.
    void GiveWhatWasPaid() { shop->DistributeCompletedPurchases(); }

private:
    Product Find(const std::string& identifier) const;
    bool Buy(const Product& product, std::string reason);

    std::shared_ptr<SeasonPassFeatureHandler> handler;
    std::shared_ptr<SeasonPassActivation> activation;
    std::shared_ptr<SeasonPassProgression> progression;
    std::shared_ptr<ShopItemPurchasing::IShop> shop;
    std::shared_ptr<InAppPurchase::IProducts> products;
    bool isBuying = false, wasAtStore = false;
};

// The pass and its points, from whoever gives them: a payment or the support. A pass that arrives while no season runs
// in which it has rewards, or as the second one of a season, opens the next season.
class SeasonPassSupportedGameItems final : public ISupportedGameItems {
public:
    SeasonPassSupportedGameItems(std::shared_ptr<SeasonPassFeatureHandler> handler,
                                 std::shared_ptr<SeasonPassActivation> activation,
                                 std::shared_ptr<SeasonPassProgression> progression)
        : handler(std::move(handler)), activation(std::move(activation)), progression(std::move(progression)) {}

    bool IsItemSupported(const GameItem& item) const override;
    void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>& info) override;
    // Uses a ticket that has waited for a season to begin.
    void UseWaitingTicket();

private:
    bool IsTicket(const GameItem& item) const;
    static bool IsPoints(const GameItem& item);
    bool CanOpen() const;
    void Open(SeasonPassTicket& ticket);

    std::shared_ptr<SeasonPassFeatureHandler> handler;
    std::shared_ptr<SeasonPassActivation> activation;
    std::shared_ptr<SeasonPassProgression> progression;
};
