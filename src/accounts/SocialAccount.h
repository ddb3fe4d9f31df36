// The player's account in the social network: what was last heard of it, and how he signs in and out.
#pragma once

#include <string>
#include <vector>

#include "accounts/SocialGraph.h"
#include "base/Event.h"
#include "runtime/Routine.h"

class IFacebookCache {
public:
    virtual ~IFacebookCache() = default;

    virtual bool IsSessionValid() const = 0;
    virtual bool HasValidFacebookUser() const = 0;
    virtual const FacebookUser& GetFacebookUser() const = 0;  // an empty one while none is known
    virtual const std::vector<FacebookUser>& GetFriendsFacebookUsers() const = 0;
    virtual const std::vector<std::string>& GetPermissions() const = 0;
    virtual bool HasFriendListPermissions() const = 0;
};

class IFacebookSynchronizerEvents {
public:
    virtual ~IFacebookSynchronizerEvents() = default;
    // The player has signed in to the network, or out of it. The backend learns of it later (see IAccount).
    Event<> LoggedIn, LoggedOut;
};

class IFriendsUpdater {
public:
    virtual ~IFriendsUpdater() = default;
    // Fetches the friends anew. Asks the player for his permission when it is missing, and tells him what went wrong.
    virtual Routine UpdateFriends(EnumeratorResult<SocialAnswer> answer) = 0;
};
