#include "cloud/client/LeaderboardRecords.h"
#include "cloud/client/RequestFactory.h"

using enum AuthenticationMode;

RequestFor<LeaderboardsGetResult> RequestFactory::CreateLeaderboardsGetRequest(LeaderboardsGetParameters body,
                                                                               RequestPriority priority) const {
    return Make<LeaderboardsGetResult>("/game/v1/leaderboards/get", User, body, priority);
}

RequestFor<LeaderboardSubmitResult> RequestFactory::CreateLeaderboardsSubmitRequest(LeaderboardSubmitParameters body,
                                                                                    RequestPriority priority) const {
    return Make<LeaderboardSubmitResult>("/game/v1/leaderboards/submit", User, body, priority);
}
