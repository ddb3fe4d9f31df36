// What the map's views ask of the tournament. While there is none, nobody is registered.
#pragma once

#include <vector>

#include "cloud/sync/Leaderboards.h"

class ITournament {
public:
    virtual ~ITournament() = default;
    virtual bool IsActive() const = 0;     // whether it runs, and the player takes part
    virtual bool HasAllLives() const = 0;  // or endless ones
    virtual int LifeRegenerationMaxCount() const = 0;
};

class ITournamentCloud {
public:
    virtual ~ITournamentCloud() = default;
    virtual Routine Update() = 0;
    virtual std::vector<CloudScore> GetSortedLeaderboardScores(int level) const = 0;  // the highest first
};
