#include "game/standins/OfflineUserSettings.h"

#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "inventory/LivesConfig.h"

namespace {

class NoCloud final : public IUserSettingsCloudSynchronizer {
public:
    Routine Synchronize(EnumeratorResult<bool>) override { co_return; }
};

}  // namespace

OfflineUserSettingsSystem OfflineUserSettingsSystemBuilder::Build() {
    const auto& [configuration] = needed;
    const auto giveLives = [configuration](IUserSettings& settings) {
        settings.GetSettings<InventoryManager::PersistableState>().items[InventoryItem::Life.Text()] =
            configuration->GetConfig<LivesConfig>()->NotLoggedInMaxlives;
    };
    const auto settings = std::make_shared<UserSettingsManager>(
        0, nullptr, std::make_shared<NoCloud>(), UserSettingsInitializationData{.defaultSettingsHandler = giveLives});
    return {settings, std::make_shared<UserSettingsGetterFactory>(settings)};
}
