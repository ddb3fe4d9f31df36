#pragma once

#include <memory>
#include <string>

#include "boot/SystemBuilder.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"

// Whose game this device holds, also after he has signed out. What he has paid for and not got yet waits for him,
// whoever plays meanwhile.
class PresentPlayer final {
public:
    PresentPlayer(std::shared_ptr<IAccount> account, std::shared_ptr<IUserSettings> settings,
                  ISynchronizationEvents& synchronization);

    // Empty before anybody has signed in: what is bought then belongs to whoever does.
    std::string Id() const;
    bool Owns(const std::string& buyer) const { return buyer.empty() || buyer == Id(); }

    // Somebody who is signed in may have got on another device what the store still lists. This one knows once the
    // session's first synchronization has ended, however it did.
    bool IsUpToDate() const { return hasSynchronized || !account->HasValidCloudUser(); }
    Event<> becameUpToDate;

private:
    std::shared_ptr<IAccount> account;
    std::shared_ptr<IUserSettings> settings;
    bool hasSynchronized = false;
    Subscription synchronized;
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
