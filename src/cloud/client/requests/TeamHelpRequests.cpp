#include "cloud/client/RequestFactory.h"
#include "cloud/client/TeamHelpRecords.h"

using enum AuthenticationMode;

RequestFor<GetTeamChatResult> RequestFactory::CreateGetTeamChatRequest(GetTeamChatParameters body,
                                                                       RequestPriority priority) const {
    return Make<GetTeamChatResult>("/team/v1/chat/get", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateSendTeamChatMessageRequest(SendTeamChatMessageParameters body,
                                                                        RequestPriority priority) const {
    return Make<NullResult>("/team/v1/chat/send", Device, body, priority);
}

RequestFor<ClaimBoostersInTeamResult> RequestFactory::CreateClaimBoostersInTeamRequest(
    ClaimBoostersInTeamParameters body, RequestPriority priority) const {
    return Make<ClaimBoostersInTeamResult>("/team/v1/helps/claim", Device, body, priority);
}

RequestFor<RequestBoostersInTeamResult> RequestFactory::CreateRequestBoostersInTeamRequest(
    RequestBoostersInTeamParameters body, RequestPriority priority) const {
    return Make<RequestBoostersInTeamResult>("/team/v1/helps/request", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateSendBoosterInTeamRequest(SendBoosterInTeamParameters body,
                                                                      RequestPriority priority) const {
    return Make<NullResult>("/team/v1/helps/send", Device, body, priority);
}

RequestFor<UpdateLevelHelpRequestResult> RequestFactory::CreateUpdateLevelHelpRequestAttemptRequest(
    UpdateLevelHelpRequestParameters body, RequestPriority priority) const {
    return Make<UpdateLevelHelpRequestResult>("/team/v1/level-help/attempt-update", Device, body, priority);
}

RequestFor<ClaimLevelHelpResult> RequestFactory::CreateClaimLevelHelpRewardRequest(ClaimLevelHelpParameters body,
                                                                                   RequestPriority priority) const {
    return Make<ClaimLevelHelpResult>("/team/v1/level-help/claim", Device, body, priority);
}

RequestFor<GetLevelHelpRequestByProfileResult> RequestFactory::CreateGetLevelHelpRequestByProfileRequest(
    NullParameters body, RequestPriority priority) const {
    return Make<GetLevelHelpRequestByProfileResult>("/team/v1/level-help/get-by-profile", Device, body, priority);
}

RequestFor<CreateLevelHelpRequestResult> RequestFactory::CreateCreateLevelHelpRequestRequest(
    CreateLevelHelpRequestParameters body, RequestPriority priority) const {
    return Make<CreateLevelHelpRequestResult>("/team/v1/level-help/request", Device, body, priority);
}

RequestFor<RequestLivesInTeamResult> RequestFactory::CreateRequestLivesInTeamRequest(RequestLivesInTeamParameters body,
                                                                                     RequestPriority priority) const {
    return Make<RequestLivesInTeamResult>("/team/v1/lives/request", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateSendLifeInTeamRequest(SendLifeInTeamParameters body,
                                                                   RequestPriority priority) const {
    return Make<NullResult>("/team/v1/lives/send", Device, body, priority);
}

RequestFor<ClaimTierBoostersInTeamResult> RequestFactory::CreateClaimTierBoostersInTeamRequest(
    ClaimBoostersInTeamParameters body, RequestPriority priority) const {
    return Make<ClaimTierBoostersInTeamResult>("/team/v2/helps/claim", Device, body, priority);
}

RequestFor<RequestBoostersInTeamResult> RequestFactory::CreateRequestTierBoostersInTeamRequest(
    RequestTierBoostersInTeamParameters body, RequestPriority priority) const {
    return Make<RequestBoostersInTeamResult>("/team/v2/helps/request", Device, body, priority);
}

RequestFor<RequestBoostersInTeamResult> RequestFactory::CreateSendTierBoosterInTeamRequest(
    SendTierBoosterInTeamParameters body, RequestPriority priority) const {
    return Make<RequestBoostersInTeamResult>("/team/v2/helps/send", Device, body, priority);
}
