#include "game/standins/OfflineUserSettings.h"

#include "cloud/sync/UserSettingsManager.h"

namespace {

class NoCloud final : public IUserSettingsCloudSynchronizer {
public:
    Routine Synchronize(EnumeratorResult<bool>) override { co_return; }
};

}  // namespace

OfflineUserSettingsSystem OfflineUserSettingsSystemBuilder::Build() {
    const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, std::make_shared<NoCloud>());
    return {settings, std::make_shared<UserSettingsGetterFactory>(settings)};
}
