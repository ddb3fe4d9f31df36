#pragma once

#include <memory>
#include <string>

#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "runtime/Fiber.h"

class ISynchronizationEvents;

// Whose game this device holds, also after he has signed out. What he has paid for and not got yet waits for him,
// whoever plays meanwhile.
class PresentPlayer final {
public:
    PresentPlayer(std::shared_ptr<IAccount> account, std::shared_ptr<IUserSettings> settings,
                  ISynchronizationEvents& synchronization);
    ~PresentPlayer() { hearing->Terminate(); }

    // Empty before anybody has signed in: what is bought then belongs to whoever does.
    std::string Id() const;
    bool Owns(const std::string& buyer) const { return buyer.empty() || buyer == Id(); }

    // Have we heard from his other devices yet? Whoever decides by what is stored asks first: somebody who is signed in
    // may have got there what the store still lists, and may have played there yesterday. This device knows once the
    // first synchronization since its start, or since he signed in, has ended, however it did.
    bool IsUpToDate() const { return hasSynchronized || !account->HasValidCloudUser(); }
    Event<> becameUpToDate;

private:
    void HasHeard();
    Routine Hear();

    std::shared_ptr<IAccount> account;
    std::shared_ptr<IUserSettings> settings;
    bool hasSynchronized = false;
    std::shared_ptr<Fiber> hearing = std::make_shared<Fiber>();
    Subscription synchronized, userChanged, signedIn, joined;
};
