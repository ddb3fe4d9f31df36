#pragma once

#include <memory>
#include <string>

#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"

// The player whose game this device holds, also after he has signed out. What he has paid for and not got yet waits for
// him, whoever plays meanwhile.
class PresentPlayer final {
public:
    PresentPlayer(std::shared_ptr<IAccount> account, std::shared_ptr<IUserSettings> settings)
        : account(std::move(account)), settings(std::move(settings)) {}

    // Empty before anybody has signed in. What is bought then belongs to the first player who does.
    std::string Id() const {
        const std::string& owner = settings->Owner();
        return owner.empty() && account->HasValidCloudUser() ? account->GetCloudUser()->PlayerId() : owner;
    }
    std::string Mark() const { return CloudUser::MarkOf(Id()); }  // for whatever is stored for him
    bool Owns(const std::string& stored) const {
        const std::string mark = CloudUser::MarkOf(stored);
        return mark.empty() || mark == Mark() || settings->FormerOwners().contains(mark);
    }
    // Whether he is signed in. While another player signs in, the game is still that of the one before.
    bool IsHere() const { return account->HasValidCloudUser() && account->GetCloudUser()->PlayerId() == Id(); }
    // Whether he has signed out. For the backend, whoever asks then is somebody else.
    bool IsAway() const { return !Id().empty() && !IsHere(); }
    // Whether another player has signed in, whose own game is still on its way. Requests about the game end unsent then
    // (`RequestSubject`); whatever else would end, sell or give something here has to ask.
    bool IsBeingReplaced() const { return account->HasValidCloudUser() && !IsHere(); }

    // Whether this device has heard what he did on his other ones since he came to the game. Ask before deciding by a
    // stored date: he may have played there yesterday.
    bool IsUpToDate() const { return settings->GetOtherDevices() == IUserSettings::OtherDevices::Heard; }
    // Whether it is about to hear that for the first time. What he has paid for waits meanwhile, because he may have
    // got it there.
    bool IsAwaitingOtherDevices() const { return settings->GetOtherDevices() == IUserSettings::OtherDevices::Awaited; }
    GuardedEvent<>& OtherDevicesAsked() const { return settings->otherDevicesAsked; }

private:
    std::shared_ptr<IAccount> account;
    std::shared_ptr<IUserSettings> settings;
};
