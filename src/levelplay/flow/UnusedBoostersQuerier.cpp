#include "levelplay/flow/UnusedBoostersQuerier.h"

#include "levelplay/session/LevelSession.h"
#include "runtime/Random.h"

std::vector<std::string> UnusedBoostersQuerier::GetUnusedBoostersForLevelSession(LevelSession& session) const {
    std::vector<std::string> items;
    const auto offer = [&](bool wouldHelp, const char* item) {
        if (wouldHelp && isBoosterUnlocked(item)) items.push_back(item);
    };
    offer(!session.BallQueue().HasTripleQueue, "BoosterSuperQueue");
    offer(!session.Cannon()->HasSuperAim, "BoosterSuperAim");
    offer(session.Asset()->HasPiecesToDefendFrom() && !session.ShieldActive(), "BoosterShield");
    return items;
}

std::string UnusedBoostersQuerier::GetRandomUnusedBoosterForLevelSession(LevelSession& session) const {
    const auto items = GetUnusedBoostersForLevelSession(session);
    return items.empty() ? "" : items[static_cast<std::size_t>(GlobalRandom::Range(0, static_cast<int>(items.size())))];
}
