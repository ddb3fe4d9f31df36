// The player as the backend knows him, once he has signed in with an external account. While a user is stored, requests
// can be signed in his name.
#pragma once

#include <optional>
#include <string>

#include "base/GuardedEvent.h"
#include "boot/HookList.h"
#include "cloud/sync/CloudUser.h"
#include "cloud/sync/ExternalAccounts.h"

class IUserCache {
public:
    virtual ~IUserCache() = default;
    virtual const std::optional<CloudUser>& GetUser() const = 0;
    bool HasValidUser() const { return GetUser().has_value(); }
};

class IUserEvents {
public:
    virtual ~IUserEvents() = default;
    GuardedEvent<const std::optional<CloudUser>&> userChanged;  // another player, or nobody any more
    GuardedEvent<const std::optional<CloudUser>&> userUpdated;  // the same one, with new data
    // The backend no longer accepts the session of the player's external account.
    GuardedEvent<const std::optional<CloudUser>&> userExpired;
};

class IUserRegistrator {
public:
    virtual ~IUserRegistrator() = default;
    // Tells the backend at once who has signed in.
    virtual Routine CreateOrUpdateUser(EnumeratorResult<bool> isSuccessful) = 0;
};

class IUserState {
public:
    virtual ~IUserState() = default;
    // Signs the player out at the backend, and forgets him here whatever it answers. Ends at once while another
    // sign-out is under way.
    virtual Routine ClearUser(LogoutOptions options) = 0;

    // Runs when the synchronizer finds that the session of the player's external account has ended. Unless it has a new
    // one afterwards, the player is signed out.
    HookList<> sessionEnded;
};

struct DeleteUserResult {
    bool succeed = false;
    std::string error;
};
class IUserDeletion {
public:
    virtual ~IUserDeletion() = default;
    // Notes which player is to be deleted, before he signs out. If the game ends before the deletion, the next start
    // carries it out, unless he has signed in again.
    virtual void Prepare(CloudUser user) = 0;
    virtual void GiveUp() = 0;
    // Deletes the player for ever, with all that the backend keeps of him.
    virtual Routine DeleteUser(EnumeratorResult<DeleteUserResult> result) = 0;
    GuardedEvent<const CloudUser&> userDeleted;
};
