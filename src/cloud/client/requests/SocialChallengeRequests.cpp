#include "cloud/client/RequestFactory.h"
#include "cloud/client/SocialChallengeRecords.h"

using enum AuthenticationMode;

RequestFor<SocialChallengeGetResult> RequestFactory::CreateSocialChallengeGetRequest(
    SocialChallengeVersionParameters body, RequestPriority priority) const {
    return Make<SocialChallengeGetResult>("/game/v1/social-challenge/get", User, body, priority);
}

RequestFor<SocialChallengeReseatResult> RequestFactory::CreateSocialChallengeReseatRequest(
    SocialChallengeVersionParameters body, RequestPriority priority) const {
    return Make<SocialChallengeReseatResult>("/game/v1/social-challenge/reseat", User, body, priority);
}

RequestFor<SocialChallengeStatusResult> RequestFactory::CreateSocialChallengeStatusRequest(
    SocialChallengeStatusParameters body, RequestPriority priority) const {
    return Make<SocialChallengeStatusResult>("/game/v1/social-challenge/status", User, body, priority);
}

RequestFor<SocialChallengeSubmitResult> RequestFactory::CreateSocialChallengeSubmitChestRequest(
    SocialChallengeSubmitChestParameters body, RequestPriority priority) const {
    return Make<SocialChallengeSubmitResult>("/game/v1/social-challenge/submitChest", User, body, priority);
}

RequestFor<SocialChallengeSubmitResult> RequestFactory::CreateSocialChallengeSubmitLevelRequest(
    SocialChallengeSubmitLevelParameters body, RequestPriority priority) const {
    return Make<SocialChallengeSubmitResult>("/game/v1/social-challenge/submitLevel", User, body, priority);
}
