#include "levelplay/session/AchievementsLevelSessionListener.h"

#include "boot/GameEventManager.h"
#include "levelplay/board/TWPiece.h"
#include "levelplay/session/LevelSession.h"
#include "levels/LevelDatabase.h"
#include "levels/LevelIdentity.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

// The preferences in which this device keeps the level that was failed last, and how often in a row.
constexpr const char* lastAchievementsFail = "AchievementsFailedLevelId";
constexpr const char* achievementsFails = "AchievementsFailsForSameLevel";
constexpr int firstLevelForMovesLeft = 31;

int StarsOnMainMap(const LevelProxy& level) {
    const auto database = level.RootDatabase();
    int stars = 0;
    for (int i = 0; i < database->NumberOfAvailableLevels(); ++i) stars += database->GetLevel(i).Stars();
    return stars;
}

GameEventType EventOfPower(const MatchFlag& color) {
    return color == MatchFlag::Red      ? GameEventType::ActivateRedPower
           : color == MatchFlag::Green  ? GameEventType::ActivateGreenPower
           : color == MatchFlag::Blue   ? GameEventType::ActivateBluePower
           : color == MatchFlag::Yellow ? GameEventType::ActivateYellowPower
                                        : 0;
}

}  // namespace

AchievementsLevelSessionListener::AchievementsLevelSessionListener(LevelSession& session)
    : events(session.Services().gameEvents) {
    if (!events) return;
    const auto on = [this](auto& event, auto handler) { subscriptions.push_back(event.Subscribe(std::move(handler))); };
    on(session.Powers().PowerActivated, [this](GamePowers::Power& power) {
        events->Emit(GameEventType::ActivatePower, power.Color);
        if (const GameEventType own = EventOfPower(power.Color)) events->Emit(own, power.Color);
    });
    on(session.BallQueue().QueueSwapped, [this] { events->Emit(GameEventType::SwappedQueue); });
    on(session.Turn().PieceCleared,
       [this](TWPiece& piece, int, const HitMark&) { events->Emit(GameEventType::PieceCleared, piece); });
    on(session.Turn().PieceReplaced, [this](TWPiece& piece) { events->Emit(GameEventType::PieceCleared, piece); });
    on(session.StateChanged, [this](LevelSession& changed) { Ended(changed); });
    on(session.Turn().TurnCompleted, [this] { events->Emit(GameEventType::BoardReadyForNextMove); });
    on(session.ShotFired, [this] { events->Emit(GameEventType::ShotFired); });
    on(session.PointsChanged, [this, &session](int) { TellPoints(session); });
}

void AchievementsLevelSessionListener::TellPoints(const LevelSession& session) {
    events->Emit(GameEventType::GotPoints, {}, session.FinalPoints());
}

void AchievementsLevelSessionListener::Ended(LevelSession& session) {
    if (session.SessionState() == LevelSessionState::Failed) Failed(session);
    if (session.SessionState() == LevelSessionState::ReadyForAftermath) Won(session);
}

// Called when the last cat is saved and the result is stored, since the player may close the game during the
// celebration.
void AchievementsLevelSessionListener::Won(LevelSession& session) {
    const LevelProxy& level = session.Level();
    TellPoints(session);
    if (level.HumanNumber() >= firstLevelForMovesLeft)
        events->Emit(GameEventType::MovesLeftAfterLevel30, {}, session.BallQueue().BallsLeft());
    if (session.IsMainLevel()) {
        if (session.FirstTimeCompleted())
            events->Emit(GameEventType::MainLevelCompletedFirstTime, level, level.HumanNumber());
        events->Emit(GameEventType::TotalStarsEarned, {}, StarsOnMainMap(level));
    } else if (session.IsDailyQuestLevel()) {
        events->Emit(GameEventType::DailyQuestLevelCompleted);
    }
    VantrelPlayerPrefs::SetInt(lastAchievementsFail, -1);
    VantrelPlayerPrefs::SetInt(achievementsFails, 0);
    events->Emit(GameEventType::LevelWon);
}

void AchievementsLevelSessionListener::Failed(const LevelSession& session) {
    const int identity = IdentityOf(session.Level());
    const bool isSame = VantrelPlayerPrefs::GetInt(lastAchievementsFail, -1) == identity;
    const int fails = isSame ? VantrelPlayerPrefs::GetInt(achievementsFails) + 1 : 1;
    VantrelPlayerPrefs::SetInt(lastAchievementsFail, identity);
    VantrelPlayerPrefs::SetInt(achievementsFails, fails);
    events->Emit(GameEventType::FailedLevelInRow, session.Level(), fails);
}
