// The scores of the player and his friends in the levels of the main map. A leaderboard is named by the index of its
// level.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Event.h"
#include "runtime/Routine.h"

struct CloudScore {
    int leaderboard = 0, score = 0;
    int videoId = 0;
    std::string userId;

    // For lists that mix these with players from elsewhere. They aren't stored.
    std::string facebookId, displayName, deviceId;

    static void Describe(auto& type) {
        type.Json("leaderboard", &CloudScore::leaderboard).Json("score", &CloudScore::score);
        type.Json("videoId", &CloudScore::videoId).Json("userId", &CloudScore::userId);
    }
};

// The best score that was made on this device by the player whose game it holds, and whether the backend knows it.
struct LocalScore {
    int leaderboard = 0, score = 0, videoId = 0;
    bool submittedToCloud = false;

    static void Describe(auto& type) {
        type.Json("l", &LocalScore::leaderboard).Json("s", &LocalScore::score);
        type.Json("v", &LocalScore::videoId).Json("sc", &LocalScore::submittedToCloud);
    }
};

class ILeaderboards {
public:
    virtual ~ILeaderboards() = default;
    Event<> cachedCloudScoresChanged;

    // Keeps a score that is better than the one before, and sends it as soon as somebody is signed in.
    virtual void SubmitScore(int score, int leaderboard) = 0;
    virtual void SubmitVideoIdForScore(int score, int leaderboard, int videoId) = 0;  // only kept with the best score
    virtual Routine SubmitLocalScoresCr() = 0;

    // The scores of the player and his friends, the highest first, as they were when the backend was last asked.
    // Nothing before its first answer.
    virtual std::optional<std::vector<CloudScore>> GetCachedCloudScores(int leaderboard) const = 0;
    virtual Routine UpdateCachedCloudScoresCr(int leaderboard) = 0;  // asks the backend again

    virtual int GetBestScore(int leaderboard) const = 0;  // 0 when there is none
    virtual int GetPlacement(int leaderboard) const = 0;  // from 1 on; -1 when the player isn't in the list
    virtual int GetNumberOfScores(int leaderboard) const = 0;
    virtual std::optional<CloudScore> GetFirstFriendScoreBetterThan(int score, int leaderboard) const = 0;
};
