#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/Event.h"

class IGameEventManager;
class LevelSession;
struct MatchFlag;
struct GameEvent;

// Which cats took part in one power shot, and how each was filled: 100 by play, below that it was bought with so much
// charge in it, -1 it took no part.
struct PowerComboStats {
    int Red = -1, Blue = -1, Green = -1, Yellow = -1;

    int CatsInCombo() const;
    int PurchasedCatsInCombo() const;
    void SetColorByMatchflag(const MatchFlag& color, int value);
};

// Counts what happens in one play of a level, for the report at its end.
class LevelSessionStats {
public:
    // The game's events may be missing.
    LevelSessionStats(LevelSession& session, IGameEventManager* gameEvents);

    // Called when the balls are there and the time begins to run.
    void MarkStart();
    // Called whenever play stops, which may be for good.
    void MarkEndValues();
    // Nothing counts any more after this.
    void End() { subscriptions.clear(); }

    // Boosters, by item, as they are taken from the player's store.
    void CountBooster(const std::string& id, int amount);
    int GetTimesBoosterWasUsed(const std::string& id) const;
    int GetTimesPregameBoostersWasUsed() const;
    int GetTimesIngameBoostersWasUsed() const;

    // Shots by the number of powers that went with them.
    int GetTimesPowerCombosUsed(int powers) const;
    PowerComboStats& GetPowercomboStats();  // of the shot that is being prepared
    void ClearPowerComboStats() { powerComboStats.reset(); }

    int StarsAchieved() const;  // at least one
    float GetSecondsPlayed() const { return static_cast<float>(timeEnded - timeStarted); }
    int MovesLeftBeforeAftermath = 0;

    int BoosterContinue = 0, BoosterContinueSpecial = 0, BoosterContinueAfterDeath = 0,
        BoosterContinueAfterDeathWithBooster = 0;
    int MovesAddedByGamePiece = 0, PresentsCollected = 0;

    // The free booster of the level, by the class of its logic; empty when there was none.
    std::string FreebieType;
    bool FreebiePaid = false, FreebieVideoWatched = false;
    bool FreebieIs(std::string_view logic) const { return FreebieType == logic; }

private:
    void HandleGameEvent(const GameEvent& event);

    LevelSession& session;
    std::map<std::string, int> boostersUsed;
    std::map<int, int> powerCombinationsUsed;
    std::optional<PowerComboStats> powerComboStats;
    double timeStarted = 0, timeEnded = 0;
    std::vector<Subscription> subscriptions;
};
