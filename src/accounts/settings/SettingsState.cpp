#include "accounts/settings/SettingsState.h"

#include <charconv>

#include "inventory/InventoryManager.h"
#include "levels/MainProgressionManager.h"

const std::array<InventoryItem, 7>& SettingsState::Items() {
    using Item = InventoryItem;
    static const std::array<InventoryItem, 7> items{Item::Life,
                                                    Item::Coin,
                                                    Item::BoosterShield,
                                                    Item::BoosterSuperAim,
                                                    Item::BoosterSuperQueue,
                                                    Item::BoosterRainbowBubble,
                                                    Item::BoosterFinalPower};
    return items;
}

namespace {

// Levels outside of gates are stored as "0_4", the fifth one; older ones as "4".
int NumberOf(std::string_view key) {
    if (key.starts_with("0_")) key.remove_prefix(2);
    int index = 0;
    const auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), index);
    return error == std::errc() && end == key.data() + key.size() ? index + 1 : 0;
}

int FarthestLevel(const MainProgressionManager::PersistableState& progression) {
    int farthest = 1;
    for (const auto& [key, result] : progression.levels) {
        if (result && result->Stars > 0) farthest = std::max(farthest, NumberOf(key));
    }
    return farthest;
}

}  // namespace

SettingsState SettingsState::Of(const Json& privateSettings) {
    SettingsState state;
    const auto inventory = JsonSerializer::HashtableToObject<InventoryManager::PersistableState>(privateSettings["in"]);
    for (std::size_t i = 0; inventory && i < Items().size(); ++i) {
        const auto found = inventory->items.find(Items()[i].Text());
        if (found != inventory->items.end()) state.amounts[i] = found->second;
    }
    if (privateSettings["le"].AsTable()) {
        const auto progression =
            JsonSerializer::HashtableToObject<MainProgressionManager::PersistableState>(privateSettings["le"]);
        if (progression) state.progress = FarthestLevel(*progression);
    }
    return state;
}
