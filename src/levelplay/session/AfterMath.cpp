#include "levelplay/session/AfterMath.h"

#include <algorithm>
#include <cmath>

#include "levelplay/board/Floaters.h"
#include "levelplay/session/LevelSession.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/EffectPool.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/ZSorter.h"

namespace {

constexpr float launchWindow = 2;  // seconds, however many balls there are

float LaunchOf(int ball, int count) { return launchWindow / static_cast<float>(count) * static_cast<float>(ball); }

// Keeps the player from letting cats loose until the routine that yields this has ended.
Yield PauseCharging(LevelSession* session) {
    session->Powers().ChargingEnabled += false;
    return OnExit{[session] { session->Powers().ChargingEnabled += true; }};
}

PieceId GetQueuedPiece(const LevelSession& session, const GameBallQueue& queue, int ball) {
    const PieceId id = ball == 0 ? queue.QueuedPiece : ball == 1 ? queue.SecondQueuedPiece : PieceId::Empty;
    return id == PieceId::Empty ? session.GetRandomSpawnPieceId() : id;
}

void ConsumeBall(LevelSession& session, IBallQueueView* view) {
    session.BallQueue().ConsumeTopBall();
    if (view) view->UpdateLabel();
}

Routine AnimateFlyingPiece(LevelSession* session, IBallQueueView* view, TWPiece* piece) {
    SceneObject& object = piece->Owner();
    object.SetActive(true);
    ConsumeBall(*session, view);
    piece->DisableSpring();
    const vec3 origin = object.Position();
    const vec2 end(GlobalRandom::Range(-260.0f, 260.0f), GlobalRandom::Range(50.0f, 130.0f));  // every window shows it
    const Curve& curve = LevelVisuals::Instance().aftermathCurve;
    co_yield FiberAnimation::Animate(curve.IsEmpty() ? 0.6f : curve.Length(), [=, &object, &curve](float t) {
        const float rise = curve.IsEmpty() ? t : curve.Evaluate(t * curve.Length()), wobble = std::sin(20 * t) * 0.1f;
        object.SetPosition({origin.x + (end.x - origin.x) * t, origin.y + (end.y - origin.y) * rise, origin.z});
        object.SetLocalScale({1 + wobble, 1 - wobble, 1});
    });
    object.SetLocalScale(0);
    for (const char* effect : {"BubblePopSmoke", "Firework"})
        EffectPool::Instance().SpawnEffect(effect, object.Position(), object.Layer());
}

Routine AnimateFlyingPieceInked(LevelSession* session, IBallQueueView* view, int ball) {
    ConsumeBall(*session, view);
    if (ball % 2 == 0 && view)
        EffectPool::Instance().SpawnEffect("InkSplatter", view->QueueSlotPosition() + vec3(0, 10, 0), view->Layer());
    co_yield NextFrame{};
}

// Sends the remaining balls up one after another, and pays for each. The points go through a ResolveState, like those
// of a turn.
Routine PayOut(LevelSession* session, IBallQueueView* view, std::shared_ptr<ResolveState> state, int count) {
    for (int ball = 0; ball < count; ++ball) {
        auto* piece =
            static_cast<TWPiece*>(state->board.SpawnPiece(GetQueuedPiece(*session, session->BallQueue(), ball)));
        if (!piece) continue;
        if (view) piece->Owner().SetPosition(view->QueueSlotPosition() - vec3(0, 20, 0));
        if (auto* sorter = piece->Get<ZSorter>()) sorter->SetEnabled(false);
        piece->Owner().SetActive(false);
        IHitResolver& resolver = state->CreatePieceResolver(*piece);
        resolver.MarkForRemoval(0, Points::POINTS_FOR_UNUSED_TURN);
        resolver.QueueAnimation(AnimateFlyingPiece(session, view, piece), LaunchOf(ball, count));
    }
    co_yield state->ApplyAllHits();
}

Routine SpendWithInk(LevelSession* session, IBallQueueView* view, int count) {
    std::vector<Routine> all;
    for (int ball = 0; ball < count; ++ball) {
        const float start = LaunchOf(ball, count);
        all.push_back(FiberHelper::RunSerial({FiberHelper::Wait(start), AnimateFlyingPieceInked(session, view, ball)}));
        if ((count - ball) % 10 == 0 && view)
            all.push_back(FiberHelper::RunSerial({FiberHelper::Wait(start), view->HighlightBoxAnimation(false)}));
    }
    co_yield FiberHelper::RunParallel(std::move(all));
}

bool IsInked(const LevelSession& session) { return session.IsDeathTriggered() && !session.ShieldActive(); }

}  // namespace

int AfterMath::Worth(LevelSession& session) {
    GameBoard& board = session.Turn().Board();
    std::size_t pieces = 0;
    for (const int tile : board.GetOccupiedTilesIndexes()) pieces += board.GetTile(tile).Pieces().size();
    const int balls = IsInked(session) ? 0 : std::max(session.BallQueue().BallsLeft(), 0);
    return static_cast<int>(pieces) * Points::POINTS_FOR_UNATTACHED + balls * Points::POINTS_FOR_UNUSED_TURN;
}

Routine AfterMath::Run(LevelSession* session, IBallQueueView* view) {
    SoundDatabase::Instance().bubblePop.ResetSequential();
    co_yield PauseCharging(session);
    const auto state = session->Turn().CreateResolveStateForAftermath();
    const int count = session->BallQueue().BallsLeft();
    if (count <= 0) co_return;
    SoundDatabase::Instance().aftermathCannon.Play();
    co_yield IsInked(*session) ? SpendWithInk(session, view, count) : PayOut(session, view, state, count);
}

Routine AfterMath::DetachRemainingPieces(LevelSession* session) {
    co_yield PauseCharging(session);
    const auto state = session->Turn().CreateResolveStateForAftermath();
    co_yield Floaters::ResolveTileList(session, state, state->board.GetOccupiedTilesIndexes());
}
