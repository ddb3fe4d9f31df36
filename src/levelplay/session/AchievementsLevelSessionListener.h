#pragma once

#include <memory>
#include <vector>

#include "base/Event.h"

class IGameEventManager;
class LevelSession;

// Turns what happens in a level into events of the game, for achievements, quests and lessons. It listens from its
// making on, to a session that has its board.
class AchievementsLevelSessionListener final {
public:
    explicit AchievementsLevelSessionListener(LevelSession& session);

private:
    void TellPoints(const LevelSession& session);
    void Ended(LevelSession& session);
    void Won(LevelSession& session);
    void Failed(const LevelSession& session);

    std::shared_ptr<IGameEventManager> events;
    std::vector<Subscription> subscriptions;
};
