#pragma once

#include <string>
#include <vector>

#include "cloud/sync/CloudUser.h"
#include "runtime/JsonSerializer.h"

// The public settings of a friend.
struct UserSettingsForCloudUser {
    std::string cloudId;
    Json publicSettings;
    int version = 0;

    static void Describe(auto& type) {
        type.Json("_id", &UserSettingsForCloudUser::cloudId)
            .Json("publicSettings", &UserSettingsForCloudUser::publicSettings)
            .Json("version", &UserSettingsForCloudUser::version);
    }
};

// The friends who play, as they were when they were last asked for.
class IFriendsCache {
public:
    virtual ~IFriendsCache() = default;
    virtual const std::vector<CloudUser>& GetFriendsCloudUser() const = 0;
    virtual const std::vector<UserSettingsForCloudUser>& GetFriendsSettings() const = 0;
};
