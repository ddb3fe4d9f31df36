#include "game/boot/UserSettingsInitialization.h"

#include "boot/BuilderOf.h"
#include "inventory/InventoryManager.h"
#include "inventory/LivesConfig.h"
#include "inventory/TournamentConfig.h"
#include "liveops/offers/PiggyBankManager.h"
#include "liveops/offers/VipManager.h"

namespace {

struct NewPlayerConfig {
    std::vector<ItemAmount> Items;  // beside the lives
    static void Describe(auto& type) {
        type.With(ConfigProvider{"NewPlayerConfig"}).Json("Items", &NewPlayerConfig::Items);
    }
};

// Older versions of the game kept the coins of a piggy bank and the gifts of a subscription beside the inventory.
void MoveToInventory(Json& settings, Json&) {
    Json inventory = settings["in"], items = inventory["it"], pig = settings["pb"], vip = settings["vi"];
    if (!items.AsTable()) return;
    const auto take = [](const Json& table, std::string_view key) {
        const auto number = table[key].AsInteger();
        if (table.AsTable()) table.AsTable()->Erase(key);
        return number;
    };
    const auto add = [&](const InventoryItem& item, std::int64_t amount) {
        items.Set(item.Text(), items[item.Text()].AsInteger().value_or(0) + amount);
    };
    // A device with an older version goes on with a count of its own, of which only what is new is moved. What was
    // moved is noted as an item: so it is joined in the same way as the coins, and that version keeps it. Members that
    // it doesn't know of other records are lost there.
    if (const auto coins = take(pig, "cc")) {
        const std::string_view moved = "PiggyBankMoved";
        const std::int64_t known = items[moved].AsInteger().value_or(0);
        const std::int64_t added = *coins < known ? *coins : *coins - known;  // it begins anew after each opening
        add(InventoryItem::PiggyBankCoin, std::max<std::int64_t>(added, 0));
        items.Set(moved, *coins);
    }

    constexpr std::int64_t days = VipManager::TOTAL_SUBSCRIPTION_DAYS;
    const std::int64_t start = take(vip, "sdi").value_or(-1), latest = vip["lcrdi"].AsInteger().value_or(start);
    if (start < 0) return;
    const int first = vip["srp"] == Json(true) ? 1 : 0;  // the one that came at once, when it wasn't fetched yet
    vip.Set("lcrdi", latest - first);
    add(VipManager::gift, std::clamp<std::int64_t>(start + days - latest, 0, days) + first);
    // It was paid for, and is the same one on all devices.
    if (!inventory["paid"].AsTable()) inventory.Set("paid", JsonTable());
    Json paid = inventory["paid"];
    paid.Set(fmt::format("vip/{}", start), JsonTable{{VipManager::gift.Text(), days + 1}});
}

}  // namespace

UserSettingsInitializationSystem UserSettingsInitializationSystemBuilder::Build() {
    const auto& [configuration] = needed;
    const auto equip = [lives = configuration->GetConfiguration<LivesConfig>(),
                        tournament = configuration->GetConfiguration<TournamentConfig>(),
                        start = configuration->GetConfiguration<NewPlayerConfig>()](IUserSettings& settings) {
        auto& items = settings.GetSettings<InventoryManager::PersistableState>().items;
        for (const auto& [item, amount] : start.Get()->Items) items[item.Text()] = amount;
        items[InventoryItem::Life.Text()] = lives.Get()->NotLoggedInMaxlives;
        items[InventoryItem::TournamentLife.Text()] = tournament.Get()->LifeRegenerationMaxCount;
    };
    return {std::make_shared<UserSettingsInitializationData>(
        UserSettingsInitializationData{.defaultSettingsHandler = equip, .versionConverter = MoveToInventory})};
}
template BuilderInfo BuilderOf<UserSettingsInitializationSystemBuilder>();
