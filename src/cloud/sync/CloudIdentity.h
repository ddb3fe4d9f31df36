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
    // What names a user belongs to him alone, whatever device it came from. The rest belongs to its device.
    bool Owns(std::string_view user, std::string_view device) const {
        return user.empty() ? !device.empty() && device == deviceId : user == userId;
    }
};
