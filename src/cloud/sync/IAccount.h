#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "cloud/sync/CloudUser.h"
#include "cloud/sync/DeviceSynchronization.h"
#include "cloud/sync/ExternalAccounts.h"
#include "runtime/Routine.h"

// Who the player is: for the backend, and in the account that he signed in with.
class IAccount {
public:
    virtual ~IAccount() = default;

    virtual const std::optional<CloudUser>& GetCloudUser() const = 0;  // nothing while nobody is signed in
    bool HasValidCloudUser() const { return GetCloudUser().has_value(); }
    virtual const std::optional<CloudDevice>& GetCloudDevice() const = 0;
    bool HasValidCloudDevice() const { return GetCloudDevice().has_value(); }
    virtual std::vector<CloudUser> GetFriendsUsers() const = 0;

    // There is a user, and the session with the account that he signed in with is valid. Platforms are "facebook" and
    // "apple".
    virtual bool IsUserLoggedIn() const = 0;
    virtual bool IsPlatformSupported(std::string_view platform) const = 0;
    virtual bool IsLoggedInToPlatform(std::string_view platform) const = 0;

    virtual Routine DoLogin(std::string platform, EnumeratorResult<bool> isSuccessful) = 0;
    virtual Routine DoLogout(EnumeratorResult<bool> isSuccessful, LogoutOptions options) = 0;

    Event<> loggedIn, loggedOut, friendsAndSettingsSynced;
    Event<const std::optional<CloudUser>&> userChanged;  // another one than before, or nobody any more
};
