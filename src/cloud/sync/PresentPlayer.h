#pragma once

#include <memory>
#include <string>

#include "boot/SystemBuilder.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "runtime/LocalStorage.h"

// Whose game this device holds: that of whoever was signed in when its settings were joined last, also after he has
// signed out. What he has paid for and not got yet waits for him, whoever plays meanwhile.
class PresentPlayer final {
public:
    PresentPlayer(std::shared_ptr<IAccount> account, IUserSettings& settings, ISynchronizationEvents& synchronization);

    // Empty before anybody has signed in: what is bought then belongs to whoever does.
    std::string Id() const;
    bool Owns(const std::string& buyer) const { return buyer.empty() || buyer == Id(); }

    // Somebody who is signed in may have got on another device what the store still lists. This one knows once the
    // session's first synchronization has ended, however it did.
    bool IsUpToDate() const { return hasSynchronized || !account->HasValidCloudUser(); }
    Event<> becameUpToDate;

private:
    struct Known {
        std::string Id;
        static void Describe(auto& type) { type.Json("Id", &Known::Id); }
    };

    std::shared_ptr<IAccount> account;
    LocalStorageJSONObject<Known> storage{"VantrelModules.InAppPurchase.Data", "Player"};
    Known known = storage.Load();
    bool hasSynchronized = false;
    Subscription settingsSynced, synchronized;
};

struct PresentPlayerSystem {
    std::shared_ptr<PresentPlayer> player;
};
class PresentPlayerSystemBuilder final
    : public SystemBuilder<PresentPlayerSystem, IAccount, IUserSettings, ISynchronizationEvents> {
public:
    using SystemBuilder::SystemBuilder;
    PresentPlayerSystem Build() override;
};
