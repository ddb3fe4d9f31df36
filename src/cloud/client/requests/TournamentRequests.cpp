#include "cloud/client/RequestFactory.h"
#include "cloud/client/TournamentRecords.h"

using enum AuthenticationMode;

RequestFor<GenericTournamentStatusResult> RequestFactory::CreateGenericTournamentGetPastUnclaimedRequest(
    GenericTournamentGetPastUnclaimedParameters body, RequestPriority priority) const {
    return Make<GenericTournamentStatusResult>("/game/v1/generic-tournament/get-past-unclaimed", Device, body,
                                               priority);
}

RequestFor<GenericTournamentStatusResult> RequestFactory::CreateGenericTournamentJoinRequest(
    GenericTournamentJoinParameters body, RequestPriority priority) const {
    return Make<GenericTournamentStatusResult>("/game/v1/generic-tournament/join", Device, body, priority);
}

RequestFor<GenericTournamentPresentResult> RequestFactory::CreateGenericTournamentPresentRequest(
    GenericTournamentIdParameters body, RequestPriority priority) const {
    return Make<GenericTournamentPresentResult>("/game/v1/generic-tournament/present", Device, body, priority);
}

RequestFor<GenericTournamentStatusResult> RequestFactory::CreateGenericTournamentStatusRequest(
    GenericTournamentIdParameters body, RequestPriority priority) const {
    return Make<GenericTournamentStatusResult>("/game/v1/generic-tournament/status", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateGenericTournamentSubmitRequest(GenericTournamentSubmitParameters body,
                                                                            RequestPriority priority) const {
    return Make<NullResult>("/game/v1/generic-tournament/submit", Device, body, priority);
}

RequestFor<StarTournamentPresentResult> RequestFactory::CreateStarTournamentPresentRequest(
    StarTournamentStatusParameters body, RequestPriority priority) const {
    return Make<StarTournamentPresentResult>("/game/v1/star-tournament/present", Device, body, priority);
}

RequestFor<StarTournamentStatusResult> RequestFactory::CreateStarTournamentStatusRequest(
    StarTournamentStatusParameters body, RequestPriority priority) const {
    return Make<StarTournamentStatusResult>("/game/v1/star-tournament/status", Device, body, priority);
}

RequestFor<TournamentResult> RequestFactory::CreateTournamentGetRequest(TournamentReferenceParameters body,
                                                                        RequestPriority priority) const {
    return Make<TournamentResult>("/game/v1/tournament/get", Device, body, priority);
}

RequestFor<TournamentResult> RequestFactory::CreateTournamentJoinRequest(TournamentJoinParameters body,
                                                                         RequestPriority priority) const {
    return Make<TournamentResult>("/game/v1/tournament/join", Device, body, priority);
}

RequestFor<TournamentPresentResult> RequestFactory::CreateTournamentPresentRequest(TournamentReferenceParameters body,
                                                                                   RequestPriority priority) const {
    return Make<TournamentPresentResult>("/game/v1/tournament/present", Device, body, priority);
}

RequestFor<TournamentResult> RequestFactory::CreateTournamentStatusRequest(NullParameters body,
                                                                           RequestPriority priority) const {
    return Make<TournamentResult>("/game/v1/tournament/status", Device, body, priority);
}

RequestFor<TournamentResult> RequestFactory::CreateTournamentSubmitRequest(TournamentSubmitParameters body,
                                                                           RequestPriority priority) const {
    return Make<TournamentResult>("/game/v1/tournament/submit", Device, body, priority);
}

RequestFor<GenericTournamentPresentResult> RequestFactory::CreateGenericTournamentPresentV2Request(
    GenericTournamentIdParameters body, RequestPriority priority) const {
    return Make<GenericTournamentPresentResult>("/game/v2/generic-tournament/present", Device, body, priority);
}

RequestFor<StarTournamentStatusResult> RequestFactory::CreateStarTournamentJoinRequest(
    StarTournamentJoinParameters body, RequestPriority priority) const {
    return Make<StarTournamentStatusResult>("/game/v2/star-tournament/join", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateStarTournamentSubmitScoreRequest(StarTournamentSubmitParameters body,
                                                                              RequestPriority priority) const {
    return Make<NullResult>("/game/v2/star-tournament/submit-score", Device, body, priority);
}

RequestFor<GenericTournamentProfileStatusResult> RequestFactory::CreateGenericTournamentProfileGetPastUnclaimedRequest(
    GenericTournamentGetPastUnclaimedParameters body, RequestPriority priority) const {
    return Make<GenericTournamentProfileStatusResult>("/game/v3/generic-tournament/get-past-unclaimed", Device, body,
                                                      priority);
}

RequestFor<GenericTournamentProfileStatusResult> RequestFactory::CreateGenericTournamentProfileJoinRequest(
    GenericTournamentJoinParameters body, RequestPriority priority) const {
    return Make<GenericTournamentProfileStatusResult>("/game/v3/generic-tournament/join", Device, body, priority);
}

RequestFor<GenericTournamentProfilePresentResult> RequestFactory::CreateGenericTournamentProfilePresentRequest(
    GenericTournamentIdParameters body, RequestPriority priority) const {
    return Make<GenericTournamentProfilePresentResult>("/game/v3/generic-tournament/present", Device, body, priority);
}

RequestFor<GenericTournamentProfileStatusResult> RequestFactory::CreateGenericTournamentProfileStatusRequest(
    GenericTournamentIdParameters body, RequestPriority priority) const {
    return Make<GenericTournamentProfileStatusResult>("/game/v3/generic-tournament/status", Device, body, priority);
}

RequestFor<NullResult> RequestFactory::CreateGenericTournamentProfileSubmitRequest(
    GenericTournamentSubmitParameters body, RequestPriority priority) const {
    return Make<NullResult>("/game/v3/generic-tournament/submit", Device, body, priority);
}
