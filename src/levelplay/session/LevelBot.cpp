#include "levelplay/session/LevelBot.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

#include "levelplay/board/PieceTypes.h"
#include "levelplay/cannon/PowerCombinationLogic.h"
#include "levelplay/cannon/PowerPieces.h"
#include "runtime/Random.h"

namespace {

constexpr float flattest = 12, step = 1.5f;  // degrees

// What a shot is worth to the player.
constexpr float perGoal = 100, perPop = 2, perDrop = 3, perSplash = 1, extraBalls = 12, death = -10000, lost = -2;
constexpr float perNeighbourOfItsColor = 4, nearness = 1.5f;
constexpr float farthest = 10;  // tiles from a goal that still count
constexpr float perCookie = 0.7f;
constexpr float perCat = 18;         // how much more than a plain ball a cat's power must be worth to be used
constexpr float sideBalls = 16.18f;  // degrees beside the middle one, when three fly at once

// The power that a ball carries by itself.
PowerCombination PowerOf(const PieceId& ball) {
    return ball.typeName == Name("FirePiece")              ? PowerCombination::Of({PowerColor::Red})
           : ball.typeName == Name("PowerPieceVertical")   ? PowerCombination::Of({PowerColor::Blue})
           : ball.typeName == Name("PowerPieceHorizontal") ? PowerCombination::Of({PowerColor::Green})
           : ball.typeName == Name("PowerPieceTriple")     ? PowerCombination::Of({PowerColor::Yellow})
                                                           : PowerCombination::None;
}

bool IsRainbow(const PieceId& ball) { return ball.typeName == Name("RainbowPiece"); }

}  // namespace

// ---- Where a ball can get

// Finds a way to each tile that a ball can reach. Of several ways it takes those that bounce least, as people do, and
// of these the middle one.
std::vector<LevelBot::Aim> LevelBot::FindAims() {
    struct Ways {
        Tile tile;
        std::size_t turns;
        std::vector<float> degrees;
    };
    std::vector<Ways> reached;
    ways.clear();
    for (float degrees = flattest; degrees <= 180 - flattest; degrees += step) {
        session.Cannon()->CalculateAim(session.Cannon()->PlaceAt(degrees));
        const auto& way = session.Cannon()->CurrentAimingState().Main();
        if (!way.hitTile.IsValid()) continue;
        const Tile tile =
            board.GetClosest(way.collisionPoints.back(), board.TileSize, [](Tile free) { return !free.GetPiece(); });
        ways.push_back({degrees, tile});
        if (!tile.IsValid()) continue;
        const std::size_t turns = way.collisionPoints.size();
        auto known = std::ranges::find(reached, tile, &Ways::tile);
        if (known == reached.end()) known = reached.insert(reached.end(), {tile, turns, {}});
        if (turns < known->turns) *known = {tile, turns, {}};
        if (turns == known->turns) known->degrees.push_back(degrees);
    }
    std::vector<Aim> aims;
    for (const Ways& way : reached) aims.push_back({way.degrees[way.degrees.size() / 2], way.tile});
    return aims;
}

Tile LevelBot::WhereItEnds(float degrees) const {
    const auto way =
        std::ranges::find_if(ways, [&](const Aim& aim) { return std::abs(aim.degrees - degrees) <= step / 2; });
    return way == ways.end() ? Tile::Invalid : way->tile;
}

std::optional<float> CarelessLevelBot::ChooseShot() {
    const auto aims = FindAims();
    if (aims.empty()) return {};
    return PickRandom(aims).degrees;
}

// ---- What the board looks like

template <class Action>
void LevelBot::ForEachNeighbour(int tile, Action action) const {
    for (const Tile neighbour : board.GetTile(tile).GetNeighboors()) action(neighbour.Index);
}

void LevelBot::Look() {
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

std::vector<int> LevelBot::GroupAt(int tile, MatchFlag color) const {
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

std::vector<int> LevelBot::FindMatch(int tile, const PieceId& ball) const {
    std::vector<int> match = GroupAt(tile, ball.matchFlag);
    if (!IsRainbow(ball)) return match;
    ForEachNeighbour(tile, [&](int neighbour) {
        if (!cells[static_cast<std::size_t>(neighbour)].joins) return;
        for (const int other : GroupAt(neighbour, cells[static_cast<std::size_t>(neighbour)].color)) {
            if (std::ranges::find(match, other) == match.end()) match.push_back(other);
        }
    });
    return match;
}

std::vector<int> LevelBot::FindFalling(const std::vector<int>& gone) const {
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

float LevelBot::DistanceToGoal(int tile) const {
    float nearest = farthest;
    const vec2 place = board.Topology().GetPositionFromTile(tile);
    for (const vec2 goal : goals) nearest = std::min(nearest, glm::distance(goal, place));
    return nearest;
}

// ---- What a shot does

float LevelBot::RateGone(const std::vector<int>& gone) const {
    float value = 0;
    for (const int tile : gone) {
        const Cell& cell = cells[static_cast<std::size_t>(tile)];
        value += cell.isGoal ? perGoal : perPop;
        if (!cell.piece) continue;
        if (const auto* cat = habits.usesCats ? session.Powers()[cell.color] : nullptr; cat && !cat->IsCharged())
            value += perCookie;
        if (IsExactly<PlusPiece>(*cell.piece)) value += extraBalls;
        if (IsExactly<MinusPiece>(*cell.piece)) value -= extraBalls;
        if (!cell.passesOn) value += extraBalls;  // a lock
        ForEachNeighbour(tile, [&](int neighbour) {
            const Piece* piece = cells[static_cast<std::size_t>(neighbour)].piece;
            if (piece && (IsExactly<FrozenPiece>(*piece) || !cells[static_cast<std::size_t>(neighbour)].joins))
                value += perSplash;
        });
    }
    if (!gone.empty() && !habits.isBeginner) {
        for (const int tile : FindFalling(gone))
            value += cells[static_cast<std::size_t>(tile)].isGoal ? perGoal : perDrop;
    }
    return value;
}

float LevelBot::RateDeaths(const std::vector<int>& hit) const {
    const bool isDeadly = !session.ShieldActive() && std::ranges::any_of(hit, [&](int tile) {
        const Piece* piece = cells[static_cast<std::size_t>(tile)].piece;
        return piece && IsExactly<DeathPiece>(*piece);
    });
    return isDeadly ? death : 0;
}

float LevelBot::RatePower(const Aim& aim, PowerCombination combination) const {
    const bool isThreeway =
        combination.IsColorEnabled(PowerColor::Yellow) && std::popcount(unsigned(combination.colors)) < 3;
    std::vector<int> gone;
    for (const float side : {0.0f, -sideBalls, sideBalls}) {
        if (side != 0 && !isThreeway) break;
        const Tile tile = side == 0 ? aim.tile : WhereItEnds(aim.degrees + side);
        if (!tile.IsValid()) continue;
        for (const Tile hit : PowerCombinationLogic::FindHits(combination, tile)) {
            if (std::ranges::find(gone, hit.Index) == gone.end()) gone.push_back(hit.Index);
        }
    }
    return RateDeaths(gone) + (gone.empty() ? 0 : RateGone(gone));
}

float LevelBot::Rate(const Aim& aim, const PieceId& ball) const {
    if (const PowerCombination power = PowerOf(ball); power != PowerCombination::None)
        return RatePower(aim, power) - perCat;  // such a ball can wait in the second slot for a better moment
    std::vector<int> gone = FindMatch(aim.tile.Index, ball);
    const bool pops = gone.size() >= 3 || IsRainbow(ball);
    float value = pops ? 0 : perNeighbourOfItsColor * static_cast<float>(gone.size() - 1);
    if (!pops) gone.clear();
    bool isBesideSpike = false;
    float nearest = DistanceToGoal(aim.tile.Index);
    ForEachNeighbour(aim.tile.Index, [&](int neighbour) {
        const Piece* piece = cells[static_cast<std::size_t>(neighbour)].piece;
        if (!piece) return;
        if (IsExactly<DeathPiece>(*piece) && !session.ShieldActive()) value += death;
        if (IsExactly<CloudPiece>(*piece)) gone.push_back(neighbour);
        if (const auto* paw = dynamic_cast<const PowerPieceBase*>(piece)) {
            for (const Tile hit : PowerCombinationLogic::FindHits(paw->Combination(), board.GetTile(neighbour))) {
                if (std::ranges::find(gone, hit.Index) == gone.end()) gone.push_back(hit.Index);
            }
            value += RateDeaths(gone);
        }
        isBesideSpike = isBesideSpike || IsExactly<SpikePiece>(*piece);
    });
    if (!pops && isBesideSpike) value = std::min(value, lost);

    for (const int tile : gone) nearest = std::min(nearest, DistanceToGoal(tile));
    value += RateGone(gone);
    return value + nearness * (farthest - nearest) * (pops ? 1 : 0.3f);
}

float LevelBot::Judge(float value) const { return isWasting && value > death / 2 ? GlobalRandom::Value() : value; }

bool LevelBot::HasBallThatFits() {
    Look();
    const auto aims = FindAims();
    const GameBallQueue& queue = session.BallQueue();
    return std::ranges::any_of(aims, [&](const Aim& aim) {
        bool setsOff = false;
        ForEachNeighbour(aim.tile.Index, [&](int neighbour) {
            const Piece* piece = cells[static_cast<std::size_t>(neighbour)].piece;
            setsOff =
                setsOff || (piece && (IsExactly<CloudPiece>(*piece) || dynamic_cast<const PowerPieceBase*>(piece)));
        });
        return setsOff ||
               std::ranges::any_of(std::array{queue.NextPieceToShoot, queue.QueuedPiece}, [&](const PieceId& ball) {
                   return PowerOf(ball) != PowerCombination::None || IsRainbow(ball) ||
                          FindMatch(aim.tile.Index, ball).size() >= 3;
               });
    });
}

// ---- The choice

LevelBot::Choice LevelBot::ChooseBall(const std::vector<Aim>& aims) const {
    const GameBallQueue& queue = session.BallQueue();
    Choice best;
    for (const bool isNext : {false, true}) {
        const PieceId& ball = isNext ? queue.QueuedPiece : queue.NextPieceToShoot;
        if (ball.IsEmpty() || (isNext && (habits.isBeginner || queue.BallsLeft() < 2))) continue;
        for (const Aim& aim : aims) {
            const float value = Judge(Rate(aim, ball));
            if (value > best.value) best = {&aim, value, {}, isNext};
        }
    }
    return best;
}

LevelBot::Choice LevelBot::ChooseCats(const std::vector<Aim>& aims, std::vector<GamePowers::Power*> cats) const {
    PowerCombination combination;
    for (const GamePowers::Power* cat : cats) {
        combination.EnableColor(cat->Color == MatchFlag::Yellow ? PowerColor::Yellow
                                : cat->Color == MatchFlag::Red  ? PowerColor::Red
                                : cat->Color == MatchFlag::Blue ? PowerColor::Blue
                                                                : PowerColor::Green);
    }
    Choice best;
    for (const Aim& aim : aims) {
        const float value = Judge(RatePower(aim, combination) - perCat * static_cast<float>(cats.size()));
        if (value > best.value) best = {&aim, value, cats};
    }
    return best;
}

void LevelBot::UseBoostersOfTheStart() {
    if (!habits.usesBoosters) return;
    session.BallQueue().ModifyBallsLeft(10, false);
    session.ActivateShield();
}

bool LevelBot::IsTimeForFinalPower() const {
    return habits.usesBoosters && !hasUsedFinalPower && session.BallQueue().BallsLeft() <= session.AdjustedMoves() / 2;
}

std::optional<float> LevelBot::ChooseShot() {
    Look();
    const auto aims = FindAims();
    if (IsTimeForFinalPower()) {
        const Aim* best = nullptr;
        float bestValue = -std::numeric_limits<float>::infinity();
        for (const Aim& aim : aims) {
            const float value = RatePower(aim, PowerCombination::All);
            if (value <= bestValue) continue;
            best = &aim;
            bestValue = value;
        }
        if (!best) return {};
        hasUsedFinalPower = true;
        session.Powers().SetOverrideCombination(PowerCombination::All);
        session.LoadSpecialShot({"ComboPowerPiece", ""}, InventoryItem::BoosterFinalPower);
        return best->degrees;
    }

    isWasting = habits.wastefulness > 0 && GlobalRandom::Value() < habits.wastefulness;
    Choice best = ChooseBall(aims);
    std::vector<GamePowers::Power*> full;
    for (GamePowers::Power* cat : session.Powers().AvailablePowers()) {
        if (habits.usesCats && cat->IsCharged()) full.push_back(cat);
    }
    for (unsigned some = 1; some < 1u << full.size(); ++some) {
        std::vector<GamePowers::Power*> cats;
        for (std::size_t i = 0; i < full.size(); ++i) {
            if (some >> i & 1) cats.push_back(full[i]);
        }
        if (Choice choice = ChooseCats(aims, cats); choice.value > best.value) best = choice;
    }
    if (!best.aim) return {};
    if (best.isNext) session.BallQueue().SwapQueuedPieces();
    for (GamePowers::Power* cat : best.cats) cat->Activate();
    catsUsed += static_cast<int>(best.cats.size());
    return best.aim->degrees;
}
