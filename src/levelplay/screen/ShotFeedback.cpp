#include "levelplay/screen/ShotFeedback.h"

#include <algorithm>
#include <optional>

#include "levelplay/board/PieceTypes.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/EffectPool.h"
#include "presentation/SoundDatabase.h"

namespace {

// Each pop of a sequence sounds higher than the one before. This begins at the lowest again.
void BeginSequences() {
    auto& sounds = SoundDatabase::Instance();
    for (SoundDefinition* pop : {&sounds.poppedByPower, &sounds.bubblePop, &sounds.deathBubblePop})
        pop->ResetSequential();
}

// The nearest place at which the points of a shot cover no ball, also while they rise. Nothing when there is none.
std::optional<vec2> FreePlace(const GameBoard& board, vec2 wanted, vec2 lowest, vec2 highest, bool hasPraise) {
    constexpr float step = 16;
    const vec2 low = hasPraise ? vec2(-125, -66) : vec2(-85, -26), high(-low.x, 52);
    std::optional<vec2> best;
    for (float y = lowest.y; y <= highest.y; y += step) {
        for (float x = lowest.x; x <= highest.x; x += step) {
            const vec2 place(x, y);
            const bool isNearer = !best || glm::distance(place, wanted) < glm::distance(*best, wanted);
            if (isNearer && board.IsFree(place + low, place + high)) best = place;
        }
    }
    return best;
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
            // Points of pieces that fall are smaller, because many of them may come at once, right in front of the
            // captain.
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

// Shows the points of the turn, with praise for the streak. A great shot is praised in the middle of the screen, and
// after the last cat the announcer speaks instead.
void ShotFeedback::ShowTurnSummary(const TurnLogic& turn) const {
    BeginSequences();
    const auto& summary = turn.PointsThisTurn;
    if (summary.totalPoints < 1 || turn.StreakMultiplier < 2 || !showsPoints) return;
    SoundDatabase::Instance().receivePoints.Play();
    const int points = summary.totalPoints * turn.StreakMultiplier;
    // A shot is great only if it is worth something by itself, and not just because of a long streak.
    const bool isLast = screen.Session().GetGoalPiecesRemaining() == 0,
               isGreat = points >= 1500 && summary.totalPoints >= 100 && !isLast;
    constexpr float timeToRead = 1;
    const float praiseHeight = isLast || isGreat || !screen.announcer->LetSpeak(timeToRead) ? 0
                               : points < 500                                               ? 34
                                                                                            : 48;
    if (isGreat) {
        screen.announcer->Praise();
        screen.cannonOperator->Cheer();
    }
    const vec2 center = (summary.min + summary.max) * 0.5f, size = screen.Element().Size();
    constexpr float aboveWords = 100;
    // The points go along with the board, which comes down after the shot. The words are there already.
    const GameBoard& board = screen.Board();
    const float wayDown = std::max(0.0f, board.Root().LocalPosition().y - board.CalculateScrollPosition().y),
                overCaptain = -0.1f * size.y;
    const vec2 words(screen.announcer->BelowBalls()),
        lowest(150 - size.x / 2, isLast ? overCaptain : std::max(overCaptain, words.y + aboveWords) + wayDown),
        highest(-lowest.x, size.y / 2 - 160);
    const vec2 below(center.x, center.y - (50 + (summary.max.y - summary.min.y) / 2));
    auto place = isLast ? std::optional(vec2(std::clamp(center.x, lowest.x, highest.x), lowest.y))
                        : FreePlace(board, below, lowest, highest, praiseHeight > 0);
    // Otherwise they take the place of the words, if the praise is what is said now.
    if (!place && praiseHeight > 0) place = words + vec2(0, wayDown);
    if (!place) return;
    EffectPool::Instance().SpawnEffect(
        "SummaryPoints", vec3(*place, 0), screen.Owner().Layer(),
        {summary.multiplier > 1 ? fmt::format("{}x{}", summary.totalPoints, summary.multiplier)
                                : std::to_string(summary.totalPoints),
         MatchFlag(""), LevelVisuals::Instance().GetAwesomeText(turn.StreakMultiplier), praiseHeight});
}
