#include "levelplay/session/LevelSessionStats.h"

#include <algorithm>
#include <array>
#include <bit>

#include "boot/GameEventManager.h"
#include "engine/app/Time.h"
#include "levelplay/session/LevelSession.h"

int PowerComboStats::CatsInCombo() const { return (Red >= 0) + (Blue >= 0) + (Green >= 0) + (Yellow >= 0); }
int PowerComboStats::PurchasedCatsInCombo() const {
    return static_cast<int>(std::ranges::count_if(std::array{Red, Blue, Green, Yellow},
                                                  [](int value) { return value >= 0 && value < 100; }));
}
void PowerComboStats::SetColorByMatchflag(const MatchFlag& color, int value) {
    if (color == MatchFlag::Blue) Blue = value;
    if (color == MatchFlag::Green) Green = value;
    if (color == MatchFlag::Red) Red = value;
    if (color == MatchFlag::Yellow) Yellow = value;
}

LevelSessionStats::LevelSessionStats(LevelSession& session, IGameEventManager* gameEvents) : session(session) {
    subscriptions.push_back(session.Turn().ShotFired.Subscribe([this](const auto&, ResolveState&) {
        ++powerCombinationsUsed[std::popcount(
            static_cast<unsigned>(this->session.Powers().CurrentCombination().colors))];
    }));
    if (gameEvents)
        subscriptions.push_back(
            gameEvents->onGameEvent.Subscribe([this](const GameEvent& event) { HandleGameEvent(event); }));
}

void LevelSessionStats::HandleGameEvent(const GameEvent& event) {
    if (event.type == GameEventType::WatchedAdForReward) FreebieVideoWatched = true;
    if (event.type != GameEventType::FreeBeeUsed) return;
    if (const auto* logic = event.context.As<std::string>()) FreebieType = *logic;
    FreebiePaid = event.value == 0;
}

void LevelSessionStats::MarkStart() {
    timeStarted = timeEnded = Time::Now();
    MovesLeftBeforeAftermath = session.BallQueue().BallsLeft();
}

void LevelSessionStats::MarkEndValues() {
    timeEnded = Time::Now();
    // A won level that is completed has paid out its remaining balls, so their number was noted before.
    if (session.SessionState() != LevelSessionState::Completed)
        MovesLeftBeforeAftermath = session.BallQueue().BallsLeft();
}

void LevelSessionStats::CountBooster(const std::string& id, int amount) { boostersUsed[id] += amount; }

int LevelSessionStats::GetTimesBoosterWasUsed(const std::string& id) const {
    const auto found = boostersUsed.find(id);
    return found == boostersUsed.end() ? 0 : found->second;
}
int LevelSessionStats::GetTimesPregameBoostersWasUsed() const {
    return GetTimesBoosterWasUsed("BoosterShield") + GetTimesBoosterWasUsed("BoosterSuperAim") +
           GetTimesBoosterWasUsed("BoosterSuperQueue");
}
int LevelSessionStats::GetTimesIngameBoostersWasUsed() const {
    return GetTimesBoosterWasUsed("BoosterRainbow") + GetTimesBoosterWasUsed("BoosterFinalPower");
}

int LevelSessionStats::GetTimesPowerCombosUsed(int powers) const {
    const auto found = powerCombinationsUsed.find(powers);
    return found == powerCombinationsUsed.end() ? 0 : found->second;
}
PowerComboStats& LevelSessionStats::GetPowercomboStats() {
    if (!powerComboStats) powerComboStats.emplace();
    return *powerComboStats;
}

int LevelSessionStats::StarsAchieved() const {
    const auto& thresholds = session.AdjustedStarThresholds();
    return session.Points() >= thresholds[2] ? 3 : session.Points() >= thresholds[1] ? 2 : 1;
}
