#include "levelplay/screen/ShotFeedback.h"

#include <algorithm>

#include "levelplay/board/PieceTypes.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/EffectPool.h"
#include "presentation/SoundDatabase.h"

namespace {

// Each pop sounds higher than the one before.
void BeginSequences() {
    SoundDatabase::Instance().poppedByPower.ResetSequential();
    SoundDatabase::Instance().bubblePop.ResetSequential();
}

// As far down as a text of a few digits needs to cover none.
vec3 BelowBalls(const GameBoard& board, vec3 place) {
    constexpr vec2 reach(100, 52);  // from its middle to that of a ball
    const std::vector<Piece*> pieces = board.GetAllPiecesOnBoard();
    const auto isCovered = [&](const Piece* piece) {
        const vec2 way = glm::abs(vec2(piece->Owner().Position() - place));
        return way.x < reach.x && way.y < reach.y;
    };
    for (auto covered = std::ranges::find_if(pieces, isCovered); covered != pieces.end();
         covered = std::ranges::find_if(pieces, isCovered))
        place.y = (*covered)->Owner().Position().y - reach.y - 1;
    return place;
}

}  // namespace

ShotFeedback::ShotFeedback(GameView& screen) : screen(screen) {
    const auto on = [this](auto& event, auto handler) { subscriptions.push_back(event.Subscribe(std::move(handler))); };
    TurnLogic& turn = screen.Session().Turn();
    on(turn.PieceCleared, [this](TWPiece& piece, int points, const HitMark& hit) { PieceCleared(piece, points, hit); });
    on(turn.ResolveCompleted, [this](TurnLogic& done) { ShowTurnSummary(done); });
    on(turn.PieceDiscarded, [](TWPiece& piece) {
        EffectPool::Instance().SpawnEffect("BubblePopSmoke", piece.Owner().Position(), piece.Owner().Layer());
    });
    on(turn.ShotMovementEnded, [](TWPiece&) { SoundDatabase::Instance().shotHits.Play(); });
    BeginSequences();
}

void ShotFeedback::PieceCleared(TWPiece& piece, int points, const HitMark& hit) const {
    auto& sounds = SoundDatabase::Instance();
    const bool isLeftBall =
        hit.cause == HitCause::Unknown && points == Points::POINTS_FOR_UNUSED_TURN && !IsExactly<GoalPiece>(piece);
    const vec3 place = WithinSides(piece.Owner().Position(), isLeftBall ? 64 : 36);
    if (hit.cause != HitCause::Power && points > 0 && showsPoints) {
        if (SpawnedEffect* effect = EffectPool::Instance().SpawnEffect(
                "DriftingPoints", place, piece.Owner().Layer(),
                {(isLeftBall ? "+" : "") + std::to_string(points), piece.GetMatchFlag()})) {
            effect->Owner().SetPosition(place - vec3(0, 0, 6));
            effect->Owner().SetParent(screen.Session().NonMovingEffectRoot.Get(), SceneObject::Keep::World);
            // A whole heap may fall at once, before the captain's face.
            effect->Owner().SetLocalScale(isLeftBall ? 1.8f : hit.cause == HitCause::Unknown ? 0.6f : 1.0f);
        }
    }
    if (IsExactly<DeathPiece>(piece))
        sounds.deathBubblePop.PlaySequential();
    else if (hit.cause == HitCause::Power)
        sounds.poppedByPower.PlaySequential();
    else if (hit.cause != HitCause::Rainbow)
        sounds.bubblePop.PlaySequential();
    if (!IsExactly<GoalPiece>(piece)) return;
    sounds.kittenReleased.Play();
    if (screen.Session().GetGoalPiecesRemaining() > 0) return;
    sounds.victoriousMotif.Play();
    GameView::SetMusic(nullptr);
}

vec3 ShotFeedback::WithinSides(vec3 place, float halfWidth) const {
    const float side = screen.Element().Size().x / 2 - halfWidth;
    return {std::clamp(place.x, -side, side), place.y, place.z};
}

// Praise grows with the points. The greatest stands in the middle of the screen, and after the last cat it is another's
// to speak.
void ShotFeedback::ShowTurnSummary(const TurnLogic& turn) const {
    BeginSequences();
    const auto& summary = turn.PointsThisTurn;
    if (summary.totalPoints < 1 || turn.StreakMultiplier < 2 || !showsPoints) return;
    SoundDatabase::Instance().receivePoints.Play();
    const int points = summary.totalPoints * turn.StreakMultiplier;
    // A long streak alone makes no great shot.
    const bool isLast = screen.Session().GetGoalPiecesRemaining() == 0,
               isPraised = points >= 200 && summary.totalPoints >= 100 && !isLast,
               isGreat = isPraised && points >= 1500;
    constexpr float timeToRead = 1;
    const float praiseHeight = !isPraised || isGreat || !screen.announcer->LetSpeak(timeToRead) ? 0
                               : points < 500                                                   ? 34
                                                                                                : 48;
    if (isGreat) {
        screen.announcer->Praise();
        screen.cannonOperator->Cheer();
    }
    const vec2 center = (summary.min + summary.max) * 0.5f;
    const float overCaptain = -0.1f * screen.Element().Size().y,
                below = center.y - (50 + (summary.max.y - summary.min.y) / 2);
    const vec3 place = WithinSides({center.x, isLast ? overCaptain : std::max(below, overCaptain), 0}, 150);
    EffectPool::Instance().SpawnEffect(
        "SummaryPoints", isLast ? place : BelowBalls(screen.Board(), place), screen.Owner().Layer(),
        {summary.multiplier > 1 ? fmt::format("{}x{}", summary.totalPoints, summary.multiplier)
                                : std::to_string(summary.totalPoints),
         MatchFlag(""), LevelVisuals::Instance().GetAwesomeText(turn.StreakMultiplier), praiseHeight});
}
