// What players own and win: items by their names, and amounts of them. All prices and rewards are written like this.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Description.h"
#include "base/Name.h"

// A kind of thing that can be owned. Besides those below, the configuration may name others: they are kept like these.
struct InventoryItem : Name {
    using Name::Name;
    bool operator==(const InventoryItem&) const = default;

    static const InventoryItem BonusDrop, BoosterRainbowBubble, BoosterFinalPower, BoosterExtraMoves, BoosterSuperQueue,
        BoosterShield, BoosterSuperAim;
    // Seconds during which the booster costs nothing.
    static const InventoryItem BoosterSuperQueue_Unlimited, BoosterShield_Unlimited, BoosterSuperAim_Unlimited;
    static const InventoryItem Continue;
    static const InventoryItem UnlimitedLives;  // seconds
    static const InventoryItem SeasonPassTicket, SeasonPassPoints, SeasonPassExtraStages;
    static const InventoryItem Coin, Life;
    static const InventoryItem None;  // absent
    static const InventoryItem TicketBronze, TicketSilver, TicketGold, TournamentLife;

    static const std::vector<InventoryItem>& All();  // all of these but None, in this order

    // Kept like items, but never shown as such: coins in the piggy bank, and how often it was opened for nothing, and
    // for money.
    static const InventoryItem PiggyBankCoin, PiggyBankGift, PiggyBankPurchase;
};
inline const InventoryItem InventoryItem::BonusDrop{"BonusDrop"};
inline const InventoryItem InventoryItem::BoosterRainbowBubble{"BoosterRainbow"};
inline const InventoryItem InventoryItem::BoosterFinalPower{"BoosterFinalPower"};
inline const InventoryItem InventoryItem::BoosterExtraMoves{"BoosterExtraMoves"};
inline const InventoryItem InventoryItem::BoosterSuperQueue{"BoosterSuperQueue"};
inline const InventoryItem InventoryItem::BoosterShield{"BoosterShield"};
inline const InventoryItem InventoryItem::BoosterSuperAim{"BoosterSuperAim"};
inline const InventoryItem InventoryItem::BoosterSuperQueue_Unlimited{"BoosterSuperQueue_Unlimited"};
inline const InventoryItem InventoryItem::BoosterShield_Unlimited{"BoosterShield_Unlimited"};
inline const InventoryItem InventoryItem::BoosterSuperAim_Unlimited{"BoosterSuperAim_Unlimited"};
inline const InventoryItem InventoryItem::Continue{"Continue"};
inline const InventoryItem InventoryItem::UnlimitedLives{"UnlimitedLives"};
inline const InventoryItem InventoryItem::SeasonPassTicket{"season-pass"};
inline const InventoryItem InventoryItem::SeasonPassPoints{"season-pass-points"};
inline const InventoryItem InventoryItem::SeasonPassExtraStages{"season-pass-extra-stages"};
inline const InventoryItem InventoryItem::Coin{"Coin"};
inline const InventoryItem InventoryItem::Life{"Life"};
inline const InventoryItem InventoryItem::None{};
inline const InventoryItem InventoryItem::TicketBronze{"TicketBronze"};
inline const InventoryItem InventoryItem::TicketSilver{"TicketSilver"};
inline const InventoryItem InventoryItem::TicketGold{"TicketGold"};
inline const InventoryItem InventoryItem::TournamentLife{"TournamentLife"};
inline const InventoryItem InventoryItem::PiggyBankCoin{"PiggyBankCoin"};
inline const InventoryItem InventoryItem::PiggyBankGift{"PiggyBankGift"};
inline const InventoryItem InventoryItem::PiggyBankPurchase{"PiggyBankPurchase"};

struct ItemAmount {
    InventoryItem ItemId;
    int Amount = 0;  // in a grant, a negative amount is taken away

    bool operator==(const ItemAmount&) const = default;
    static void Describe(auto& type) {
        type.Json("Type", &ItemAmount::ItemId).Json("Amount", &ItemAmount::Amount);
        type.Json("ItemId", &ItemAmount::ItemId);  // how older versions of the game call it
        type.Field("item", &ItemAmount::ItemId).Field("amount", &ItemAmount::Amount);
    }
};

// A list of items, in which one item may stand on several lines.
struct ItemPackage {
    std::vector<ItemAmount> Items;

    static void Describe(auto& type) { type.Json("Items", &ItemPackage::Items); }
};

namespace ItemPackageExtensions {

// Of the first line with this item; 0 when there is none.
int GetAmount(const std::vector<ItemAmount>& items, InventoryItem item);
// One line an item, with the sum of its amounts, in the order in which they first appear.
std::vector<ItemAmount> GetMergedItems(const std::vector<ItemAmount>& items);
// What a reward gives. Lines with negative amounts, which would take something away, are left out.
std::vector<ItemAmount> GetGifts(std::vector<ItemAmount> reward);

}  // namespace ItemPackageExtensions
