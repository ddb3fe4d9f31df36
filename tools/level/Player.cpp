#include "Player.h"

#include <algorithm>
#include <limits>

#include "levelplay/board/PieceTypes.h"
#include "runtime/Random.h"

namespace {

constexpr float flattest = 12, step = 1.5f;  // degrees

// What a shot is worth to the player.
constexpr float perGoal = 100, perPop = 2, perDrop = 3, perSplash = 1, extraBalls = 12, death = -10000, lost = -2;
constexpr float perNeighbourOfItsColor = 4, nearness = 1.5f;
constexpr float farthest = 10;  // tiles from a goal that still count

}  // namespace

// ---- Where a ball can get

std::vector<Player::Aim> Player::FindAims() const {
    std::vector<Aim> aims;
    GameBoard& board = run.Board();
    for (float degrees = flattest; degrees <= 180 - flattest; degrees += step) {
        run.Aim(degrees);
        const auto& way = run.Cannon().CurrentAimingState().Main();
        if (!way.hitTile.IsValid()) continue;
        const Tile tile =
            board.GetClosest(way.collisionPoints.back(), board.TileSize, [](Tile free) { return !free.GetPiece(); });
        if (tile.IsValid() && std::ranges::find(aims, tile, &Aim::tile) == aims.end()) aims.push_back({degrees, tile});
    }
    return aims;
}

bool CarelessPlayer::Play() {
    const auto aims = FindAims();
    return !aims.empty() && run.Shoot(PickRandom(aims).degrees);
}

// ---- What the board looks like

template <class Action>
void Player::ForEachNeighbour(int tile, Action action) const {
    for (const Tile neighbour : run.Board().GetTile(tile).GetNeighboors()) action(neighbour.Index);
}

void Player::Look() {
    GameBoard& board = run.Board();
    cells.assign(static_cast<std::size_t>(board.Topology().Count()), {});
    there = board.GetOccupiedTilesIndexes();
    goals.clear();
    for (const int index : there) {
        const Tile tile = board.GetTile(index);
        Cell& cell = cells[static_cast<std::size_t>(index)];
        cell.piece = tile.GetPiece();
        if (!cell.piece) continue;
        cell.isThere = true;
        cell.color = cell.piece->GetMatchFlag();
        cell.isGoal = IsExactly<GoalPiece>(*cell.piece);
        cell.isHeldUp = board.TileIndexIsAtTop(index) || IsExactly<CloudPiece>(*cell.piece);
        cell.joins = cell.passesOn = true;
        for (const Piece* piece : tile.Pieces()) {
            cell.joins = cell.joins && !static_cast<const TWPiece*>(piece)->PreventClustering();
            cell.passesOn = cell.passesOn && !static_cast<const TWPiece*>(piece)->PreventFurtherClustering();
        }
        if (cell.isGoal) goals.emplace_back(board.Topology().GetPositionFromTile(index));
    }
}

std::vector<int> Player::GroupAt(int tile, MatchFlag color) const {
    std::vector<int> group{tile};
    for (std::size_t i = 0; i < group.size(); ++i) {
        if (i > 0 && !cells[static_cast<std::size_t>(group[i])].passesOn) continue;
        ForEachNeighbour(group[i], [&](int neighbour) {
            const Cell& cell = cells[static_cast<std::size_t>(neighbour)];
            if (cell.joins && !color.IsEmpty() && cell.color == color &&
                std::ranges::find(group, neighbour) == group.end())
                group.push_back(neighbour);
        });
    }
    return group;
}

std::vector<int> Player::FindFalling(const std::vector<int>& gone) const {
    std::vector<bool> isHeld(cells.size());
    for (const int tile : gone) isHeld[static_cast<std::size_t>(tile)] = true;
    std::vector<int> held;
    const auto hold = [&](int tile) {
        if (!cells[static_cast<std::size_t>(tile)].isThere || isHeld[static_cast<std::size_t>(tile)]) return;
        isHeld[static_cast<std::size_t>(tile)] = true;
        held.push_back(tile);
    };
    for (const int tile : there) {
        if (cells[static_cast<std::size_t>(tile)].isHeldUp) hold(tile);
    }
    for (std::size_t i = 0; i < held.size(); ++i) ForEachNeighbour(held[i], hold);
    std::vector<int> falling;
    std::ranges::copy_if(there, std::back_inserter(falling), [&](int tile) {
        return cells[static_cast<std::size_t>(tile)].isThere && !isHeld[static_cast<std::size_t>(tile)];
    });
    return falling;
}

float Player::DistanceToGoal(int tile) const {
    float nearest = farthest;
    const vec2 place = run.Board().Topology().GetPositionFromTile(tile);
    for (const vec2 goal : goals) nearest = std::min(nearest, glm::distance(goal, place));
    return nearest;
}

// ---- The choice

float Player::Rate(const Aim& aim, MatchFlag color) const {
    std::vector<int> gone = GroupAt(aim.tile.Index, color);
    const bool pops = gone.size() >= 3;
    float value = pops ? 0 : perNeighbourOfItsColor * static_cast<float>(gone.size() - 1);
    if (!pops) gone.clear();
    bool isBesideSpike = false;
    float nearest = DistanceToGoal(aim.tile.Index);
    ForEachNeighbour(aim.tile.Index, [&](int neighbour) {
        const Piece* piece = cells[static_cast<std::size_t>(neighbour)].piece;
        if (!piece) return;
        if (IsExactly<DeathPiece>(*piece)) value += death;
        if (IsExactly<CloudPiece>(*piece)) gone.push_back(neighbour);
        isBesideSpike = isBesideSpike || IsExactly<SpikePiece>(*piece);
    });
    if (!pops && isBesideSpike) value = std::min(value, lost);

    for (const int tile : gone) {
        const Cell& cell = cells[static_cast<std::size_t>(tile)];
        value += cell.isGoal ? perGoal : perPop;
        nearest = std::min(nearest, DistanceToGoal(tile));
        if (!cell.piece) continue;
        if (IsExactly<PlusPiece>(*cell.piece)) value += extraBalls;
        if (IsExactly<MinusPiece>(*cell.piece)) value -= extraBalls;
        if (!cell.passesOn) value += extraBalls;  // a lock
        ForEachNeighbour(tile, [&](int neighbour) {
            const Piece* piece = cells[static_cast<std::size_t>(neighbour)].piece;
            if (piece && (IsExactly<FrozenPiece>(*piece) || !cells[static_cast<std::size_t>(neighbour)].joins))
                value += perSplash;
        });
    }
    if (!gone.empty()) {
        for (const int tile : FindFalling(gone))
            value += cells[static_cast<std::size_t>(tile)].isGoal ? perGoal : perDrop;
    }
    return value + nearness * (farthest - nearest) * (pops ? 1 : 0.3f);
}

bool Player::Play() {
    Look();
    const GameBallQueue& queue = run.Session().BallQueue();
    const auto aims = FindAims();
    const Aim* best = nullptr;
    float bestValue = -std::numeric_limits<float>::infinity();
    bool swaps = false;
    for (const bool isNext : {false, true}) {
        const PieceId& ball = isNext ? queue.QueuedPiece : queue.NextPieceToShoot;
        if (ball.IsEmpty() || (isNext && queue.BallsLeft() < 2)) continue;
        for (const Aim& aim : aims) {
            const float value = Rate(aim, ball.matchFlag);
            if (value <= bestValue) continue;
            best = &aim;
            bestValue = value;
            swaps = isNext;
        }
    }
    if (!best) return false;
    if (swaps) run.Session().BallQueue().SwapQueuedPieces();
    return run.Shoot(best->degrees);
}
