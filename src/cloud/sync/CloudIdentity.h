#pragma once

#include <string>
#include <string_view>

#include "cloud/sync/IAccount.h"

// Who plays here, as the backend knows him: a user, or a device on which nobody has signed in. Either may be empty.
struct CloudIdentity {
    std::string userId, deviceId;

    static CloudIdentity Of(const IAccount& account) {
        return {account.HasValidCloudUser() ? account.GetCloudUser()->cloudId : "",
                account.HasValidCloudDevice() ? account.GetCloudDevice()->cloudId : ""};
    }
    // Of who has signed in on somebody's device, nothing there is his but what bears his name.
    bool Owns(std::string_view user, std::string_view device) const {
        return user.empty() ? !device.empty() && device == deviceId : user == userId;
    }
};
