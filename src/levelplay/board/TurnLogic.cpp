#include "levelplay/board/TurnLogic.h"

#include <algorithm>

#include "levelplay/board/Clusters.h"
#include "levelplay/board/Floaters.h"
#include "levelplay/board/modules/LogicModules.h"
#include "levelplay/session/LevelSession.h"
#include "levelplay/session/LevelVisuals.h"

TurnLogic::TurnLogic(LevelSession& session) : session(session), logicModules(MakeLogicModules()) {}

TurnLogic::~TurnLogic() { Destroy(); }

void TurnLogic::Initialize() {
    for (const auto& module : logicModules) module->Begin(session);
}

void TurnLogic::Shoot(std::vector<AimRay> rays, Callback finished) {
    resolveFiber->Start(ResolveShoot(std::move(rays), std::move(finished)));
}

void TurnLogic::Destroy() {
    for (const auto& module : std::exchange(logicModules, {})) module->End(session);
    resolveFiber->Terminate();
    floatersLogic.Terminate();
}

bool TurnLogic::PiecesAreMoving() const {
    return FloatersAreAnimating() || std::ranges::any_of(logicModules, &LogicModule::HasMovingPieces);
}

std::shared_ptr<ResolveState> TurnLogic::MakeResolveState() {
    auto state = std::make_shared<ResolveState>(*board);
    state->streakMultiplier = StreakMultiplier;
    state->PieceRemoved.SubscribeForever([this, &state = *state](TWPiece& piece, int points, const HitMark& hit) {
        HandlePieceRemovedByResolver(state, piece, points, hit);
    });
    state->PieceReplaced.SubscribeForever([this](TWPiece& piece) { PieceReplaced.Raise(piece); });
    std::erase_if(states, [](const auto& other) { return other.expired(); });
    states.push_back(state);
    return state;
}

int TurnLogic::PointsToCome() const {
    int points = 0;
    for (const auto& state : states) {
        if (const auto there = state.lock()) points += there->PointsToCome();
    }
    return points;
}

std::shared_ptr<ResolveState> TurnLogic::CreateResolveStateForAftermath() {
    StreakMultiplier = 1;
    return MakeResolveState();
}

Routine TurnLogic::ResolveShoot(std::vector<AimRay> rays, Callback finished) {
    co_yield OnExit{std::move(finished)};
    PointsThisTurn = {.multiplier = StreakMultiplier};
    const PieceId id = session.GetNextPieceToShoot();
    session.UseShot();
    const auto state = MakeResolveState();
    turn = state.get();
    std::vector<Shot> shots(rays.size());
    for (std::size_t i = 0; i < rays.size(); ++i) shots[i].Calculate(*board, rays[i]);
    ShotFired.Raise(shots, *state);
    co_yield AnimateShots(id, std::move(shots), state);

    for (const auto& [tile, piece] : state->newPiecePerTile) {
        state->MarkHit(tile, HitCause::PlacedByShot);
        for (const Tile neighbour : tile.GetNeighboors())
            state->MarkHit(neighbour, HitCause::DirectHit, 0, tile.MainPiece());
    }
    const int clusterHits = HitClusters(*state);
    co_yield state->ApplyAllHits([this] { HitsMarked.Raise(); });

    for (const auto& [tile, piece] : state->newPiecePerTile) {
        if (TWPiece* left = tile.MainPiece()) left->RemoveAfterClustersIfAble(*state);
    }
    co_yield state->ApplyAllHits();

    if (clusterHits > 0 || session.Powers().AnyActive()) {
        ++StreakMultiplier;
        session.IncrementGoodMoves();
    } else {
        StreakMultiplier = 1;
    }
    state->streakMultiplier = StreakMultiplier;
    turn = nullptr;
    session.Powers().Reset();
    // Loose pieces go on falling while the next turn begins. They leave the board in the first step of this routine.
    floatersLogic.Run(Floaters::Resolve(&session, state), true);
    ResolveCompleted.Raise(*this);

    co_yield board->AnimatePanToBottom();
    if (PanningToBottomCompleted) co_yield PanningToBottomCompleted();
    for (const auto& module : logicModules) module->TurnCompleted(session);
    TurnCompleted.Raise();
}

// Marks the groups that the new pieces complete, one step after the other. Returns the number of their tiles.
int TurnLogic::HitClusters(ResolveState& state) {
    std::vector<Tile> origins;
    for (const auto& [tile, piece] : state.newPiecePerTile) origins.push_back(tile);
    const auto hits = Clusters::FindAllClusters(origins);
    const auto& visuals = LevelVisuals::Instance();
    for (const auto& [tile, step, fromRainbow] : hits) {
        const float interval = fromRainbow ? visuals.rainbowClusterPopInterval : visuals.clusterPopInterval;
        state.MarkHit(board->GetTile(tile), fromRainbow ? HitCause::Rainbow : HitCause::Cluster,
                      interval * static_cast<float>(step + 1));
    }
    return static_cast<int>(hits.size());
}

void TurnLogic::PointsSummary::Add(int points, vec2 place) {
    const bool isFirst = totalPoints == 0;
    totalPoints += points;
    min = isFirst ? place : glm::min(min, place);
    max = isFirst ? place : glm::max(max, place);
}

void TurnLogic::HandlePieceRemovedByResolver(const ResolveState& state, TWPiece& piece, int points,
                                             const HitMark& hit) {
    if (points >= 1) {
        if (&state == turn) PointsThisTurn.Add(points, vec2(piece.Owner().Position()));
        session.AddPoints(points * state.streakMultiplier);
    }
    PieceCleared.Raise(piece, points, hit);
}
