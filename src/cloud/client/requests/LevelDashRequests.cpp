#include "cloud/client/LevelDashRecords.h"
#include "cloud/client/RequestFactory.h"

using enum AuthenticationMode;

RequestFor<LevelDashResult> RequestFactory::CreateLevelDashJoinRequest(LevelDashJoinParameters body,
                                                                       RequestPriority priority) const {
    return Make<LevelDashResult>("/game/v1/level-dash/join", Device, body, priority);
}

RequestFor<LevelDashResult> RequestFactory::CreateLevelDashRewardStatusRequest(LevelDashStatusParameters body,
                                                                               RequestPriority priority) const {
    return Make<LevelDashResult>("/game/v1/level-dash/reward-status", Device, body, priority);
}

RequestFor<LevelDashResult> RequestFactory::CreateLevelDashStatusRequest(LevelDashStatusParameters body,
                                                                         RequestPriority priority) const {
    return Make<LevelDashResult>("/game/v1/level-dash/status", Device, body, priority);
}

RequestFor<LevelDashResult> RequestFactory::CreateLevelDashSubmitScoreRequest(LevelDashSubmitParameters body,
                                                                              RequestPriority priority) const {
    return Make<LevelDashResult>("/game/v1/level-dash/submit-score", Device, body, priority);
}
