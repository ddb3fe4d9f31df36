#include "game/boot/UserSettingsInitialization.h"

#include "inventory/InventoryManager.h"
#include "inventory/LivesConfig.h"

UserSettingsInitializationSystem UserSettingsInitializationSystemBuilder::Build() {
    const auto& [configuration] = needed;
    const auto giveLives = [lives = configuration->GetConfiguration<LivesConfig>(),
                            tournament = configuration->GetConfiguration<TournamentConfig>()](IUserSettings& settings) {
        auto& items = settings.GetSettings<InventoryManager::PersistableState>().items;
        items[InventoryItem::Life.Text()] = lives.Get()->NotLoggedInMaxlives;
        items[InventoryItem::TournamentLife.Text()] = tournament.Get()->LifeRegenerationMaxCount;
    };
    return {std::make_shared<UserSettingsInitializationData>(
        UserSettingsInitializationData{.defaultSettingsHandler = giveLives})};
}
