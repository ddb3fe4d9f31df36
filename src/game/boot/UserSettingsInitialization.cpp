#include "game/boot/UserSettingsInitialization.h"

#include "boot/BuilderOf.h"
#include "inventory/InventoryManager.h"
#include "inventory/LivesConfig.h"
#include "inventory/TournamentConfig.h"

namespace {

struct NewPlayerConfig {
    std::vector<ItemAmount> Items;  // beside the lives
    static void Describe(auto& type) {
        type.With(ConfigProvider{"NewPlayerConfig"}).Json("Items", &NewPlayerConfig::Items);
    }
};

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
        UserSettingsInitializationData{.defaultSettingsHandler = equip})};
}
template BuilderInfo BuilderOf<UserSettingsInitializationSystemBuilder>();
