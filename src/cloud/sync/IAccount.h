#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/GuardedEvent.h"
#include "boot/HookList.h"
#include "cloud/sync/CloudUser.h"
#include "cloud/sync/DeviceSynchronization.h"
#include "cloud/sync/ExternalAccounts.h"
#include "cloud/sync/ProfileSynchronization.h"
#include "runtime/Routine.h"

struct DeleteUserResponse {
    bool logoutSucceeded = false;  // the player is signed out, whatever became of the rest
    bool deleteUserSucceeded = false;
    std::string error;
};

// Who the player is, for the backend and in the account that he signed in with. Signing in and out shows the player
// that he must wait; the caller tells him the result.
class IAccount {
public:
    virtual ~IAccount() = default;

    virtual const std::optional<CloudUser>& GetCloudUser() const = 0;  // nothing while nobody is signed in
    bool HasValidCloudUser() const { return GetCloudUser().has_value(); }
    virtual const std::optional<CloudDevice>& GetCloudDevice() const = 0;
    bool HasValidCloudDevice() const { return GetCloudDevice().has_value(); }
    virtual std::vector<CloudUser> GetFriendsUsers() const = 0;

    // In the account that he signed in with.
    virtual std::optional<ExternalUser> GetExternalUser() const = 0;
    bool HasValidExternalUser() const { return GetExternalUser().has_value(); }
    virtual std::vector<ExternalUser> GetFriendsExternalUsers() const = 0;

    // Empty while nobody is signed in.
    std::string GetFirstName() const { return HasValidCloudUser() ? GetCloudUser()->GetFirstName(20) : ""; }
    std::string GetDisplayName() const { return HasValidCloudUser() ? GetCloudUser()->displayName : ""; }

    // How the player shows himself to others: see IProfileAccess.
    virtual const std::optional<Profile>& GetProfile() const = 0;
    bool HasValidProfile() const { return GetProfile().has_value(); }
    virtual Routine SynchronizeProfile(EnumeratorResult<std::optional<Profile>> result) = 0;
    virtual Routine EnsureProfileExists(EnumeratorResult<std::optional<Profile>> result) = 0;
    virtual Routine SetProfileInformation(std::string name, std::optional<Avatar> avatar,
                                          EnumeratorResult<bool> isSuccessful) = 0;

    // There is a user, and the session with the account that he signed in with is valid. Platforms are "facebook" and
    // "apple".
    virtual bool IsUserLoggedIn() const = 0;
    virtual bool IsPlatformSupported(std::string_view platform) const = 0;
    virtual bool IsLoggedInToPlatform(std::string_view platform) const = 0;

    virtual Routine DoLogin(std::string platform, EnumeratorResult<SignInOutcome> outcome) = 0;
    virtual Routine DoLogout(EnumeratorResult<SignInOutcome> outcome, LogoutOptions options) = 0;
    // Signs out, and has the backend forget all that it keeps of the player.
    virtual Routine DeleteUser(EnumeratorResult<DeleteUserResponse> result) = 0;
    virtual Routine Clear() = 0;  // forgets player and device here, without telling the player

    // Runs before the player signs out, for whatever must still be sent in his name. The hooks have a few seconds.
    HookList<> leaving;

    GuardedEvent<> loggedIn, loggedOut, friendsAndSettingsSynced, profileSynced;
    GuardedEvent<const std::optional<CloudUser>&> userChanged;  // another player, or nobody any more
    GuardedEvent<const std::optional<CloudUser>&> userUpdated;  // the same one, with new data
};
