#include "cloud/client/RequestFactory.h"
#include "cloud/client/UserSettingsRecords.h"

using enum AuthenticationMode;

RequestFor<UserSettingsResult> RequestFactory::CreateUserSettingsCreateRequest(UserSettingsParameters body,
                                                                               RequestPriority priority) const {
    return Make<UserSettingsResult>("/game/v1/user-settings/create", User, body, priority);
}

RequestFor<UserSettingsResult> RequestFactory::CreateUserSettingsGetRequest(NullParameters body,
                                                                            RequestPriority priority) const {
    return Make<UserSettingsResult>("/game/v1/user-settings/get", User, body, priority);
}

RequestFor<UserSettingsResult> RequestFactory::CreateUserSettingsPathRequest(UserSettingsPatchParameters body,
                                                                             RequestPriority priority) const {
    return Make<UserSettingsResult>("/game/v2/user-settings/patch", User, body, priority);
}
