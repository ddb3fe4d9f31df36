#include "cloud/client/RequestFactory.h"
#include "cloud/client/UserRecords.h"

using enum AuthenticationMode;

RequestFor<NullResult> RequestFactory::CreateUserDeleteRequest(NullParameters body, RequestPriority priority) const {
    return Make<NullResult>("/users/v1/delete", User, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateLogoutFromCurrentDeviceRequest(NullParameters body,
                                                                            RequestPriority priority) const {
    return Make<NullResult>("/users/v1/logout-from-current-device", User, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateLogoutFromDeviceUserRequest(NullParameters body,
                                                                         RequestPriority priority) const {
    return Make<NullResult>("/users/v1/logout-from-device", User, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateUserDelete2Request(UserDeleteParameters body,
                                                                RequestPriority priority) const {
    return MakeForDevice<NullResult>("/users/v2/delete", Device, body, priority);
}

RequestFor<CreateOrUpdateUserResult> RequestFactory::CreateCreateOrUpdateUserRequest(CreateOrUpdateUserParameters body,
                                                                                     RequestPriority priority) const {
    return MakeForDevice<CreateOrUpdateUserResult>("/users/v4/create-or-update", Device, body, priority);
}

RequestFor<ProfileResult> RequestFactory::CreateCreateProfileRequest(CreateOrUpdateProfileParameters body,
                                                                     RequestPriority priority) const {
    return Make<ProfileResult>("/profile/v1/create", Device, body, priority);
}

RequestFor<ProfileResult> RequestFactory::CreateGetProfileRequest(NullParameters body, RequestPriority priority) const {
    return Make<ProfileResult>("/profile/v1/get", Device, body, priority);
}

RequestFor<InboxGetResult> RequestFactory::CreateGetProfileInboxRequest(NullParameters body,
                                                                        RequestPriority priority) const {
    return Make<InboxGetResult>("/profile/v1/inbox/get", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateUseProfileInboxItemRequest(InboxUseItemParameters body,
                                                                        RequestPriority priority) const {
    return Make<NullResult>("/profile/v1/inbox/useItem", Device, body, priority);
}

RequestFor<ProfileResult> RequestFactory::CreateUpdateProfileRequest(CreateOrUpdateProfileParameters body,
                                                                     RequestPriority priority) const {
    return Make<ProfileResult>("/profile/v1/update", Device, body, priority);
}
