#pragma once

#include <memory>
#include <string>

#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "runtime/Fiber.h"

class ISynchronizationEvents;

// The player whose game this device holds, also after he has signed out. What he has paid for and not got yet waits for
// him, whoever plays meanwhile.
class PresentPlayer final {
public:
    PresentPlayer(std::shared_ptr<IAccount> account, std::shared_ptr<IUserSettings> settings,
                  ISynchronizationEvents& synchronization);
    ~PresentPlayer() { hearing->Terminate(); }

    // Empty before anybody has signed in. What is bought then belongs to the first player who does.
    std::string Id() const;
    bool Owns(const std::string& buyer) const { return buyer.empty() || buyer == Id() || settings->WasOwnedBy(buyer); }

    // Whether this device knows what the player did on his other ones. Ask before deciding by what is stored: he may
    // have got there what the store still lists. True while nobody is signed in, and once the first synchronization
    // since the start or the sign-in has ended, with or without success.
    bool IsUpToDate() const { return hasSynchronized || !account->HasValidCloudUser(); }
    // The same for who decides by a stored date. The game may have been minimised for days while the player played on
    // his other devices, so this is also false while they are heard anew.
    bool AreDatesUpToDate() const { return IsUpToDate() && (!isRunning || !account->HasValidCloudUser()); }
    Event<> becameUpToDate;

private:
    void HasHeard();
    Routine Hear();

    std::shared_ptr<IAccount> account;
    std::shared_ptr<IUserSettings> settings;
    bool hasSynchronized = false;
    bool isRunning = false, isForSomebodyElse = false;  // the present run of the synchronizer
    std::shared_ptr<Fiber> hearing = std::make_shared<Fiber>();
    Subscription started, synchronized, userChanged, signedIn, joined;
};
