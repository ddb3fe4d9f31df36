#include "cloud/client/RequestFactory.h"
#include "cloud/client/UserSettingsRecords.h"

using enum AuthenticationMode;

RequestFor<UserSettingsResult> RequestFactory::CreateUserSettingsCreateRequest(UserSettingsParameters body,
                                                                               RequestPriority priority) const {
    return Make<UserSettingsResult>("/game/v1/user-settings/create", User, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateUserSettingsDeleteRequest(NullParameters body,
                                                                       RequestPriority priority) const {
    return Make<NullResult>("/game/v1/user-settings/delete", User, body, priority);
}

RequestFor<UserSettingsResult> RequestFactory::CreateUserSettingsGetRequest(NullParameters body,
                                                                            RequestPriority priority) const {
    return Make<UserSettingsResult>("/game/v1/user-settings/get", User, body, priority);
}

RequestFor<GetFriendsDataResult> RequestFactory::CreateGetFriendsDataRequest(NullParameters body,
                                                                             RequestPriority priority) const {
    return Make<GetFriendsDataResult>("/game/v1/user-settings/get-friends", User, body, priority);
}

RequestFor<UserSettingsResult> RequestFactory::CreateUserSettingsGetOtherRequest(UserSettingsGetOtherParameters body,
                                                                                 RequestPriority priority) const {
    return Make<UserSettingsResult>("/game/v1/user-settings/get-other", Device, body, priority);
}

RequestFor<UserSettingsResult> RequestFactory::CreateUserSettingsUpdateRequest(UserSettingsParameters body,
                                                                               RequestPriority priority) const {
    return Make<UserSettingsResult>("/game/v1/user-settings/update", User, body, priority);
}

RequestFor<UserSettingsResult> RequestFactory::CreateUserSettingsPathRequest(UserSettingsPatchParameters body,
                                                                             RequestPriority priority) const {
    return Make<UserSettingsResult>("/game/v2/user-settings/patch", User, body, priority);
}
