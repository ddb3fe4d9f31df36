#pragma once

#include "base/DateTime.h"
#include "base/GuardedEvent.h"

// What others ask of the daily quest: the one that is registered in the ManagerRepository. All times are the player's
// own, and his days end at midnight.
class IDailyQuest {
public:
    virtual ~IDailyQuest() = default;
    GuardedEvent<> ChallengeReset;  // a new row of quests has begun
    GuardedEvent<> QuestCompleted;  // raised when a quest was won or skipped; the next one is due tomorrow

    virtual bool IsChallengeAvailable() const = 0;
    virtual int DaysLeftInChallenge() const = 0;
    virtual int DaysToEndNotification() const = 0;       // players are reminded when no more days than these are left
    virtual DateTime CurrentQuestExpiryEnd() const = 0;  // local
};
