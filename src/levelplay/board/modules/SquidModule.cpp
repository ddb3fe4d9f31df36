#include "levelplay/board/modules/SquidModule.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <set>

#include "levelplay/board/Floaters.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelSession.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

namespace {

constexpr float reach = 4;  // how many tiles away a squid flees, or looks for something to ink
constexpr int visibleRows = 11;

void PushTile(Tile tile, float amount) {
    for (Piece* piece : tile.Pieces())
        static_cast<TWPiece*>(piece)->ActivateSpring(piece->Owner().Position() + vec3(0, 1, 0), amount);
}

// The squid of one jump: null once it has left the board or begun another one, which may lead to the same tile.
class Jumper {
public:
    explicit Jumper(SquidPiece& squid) : squid(&squid), jump(++squid.Jumps) {}
    SquidPiece* Get() const {
        SquidPiece* jumping = squid.Get();
        return jumping && jumping->Jumps == jump && jumping->TileIndex() >= 0 ? jumping : nullptr;
    }

private:
    PieceReference<SquidPiece> squid;
    unsigned jump;
};

// Puts the squid on its tile, and makes everything around dip.
void Land(SquidPiece* squid) {
    if (!squid || !Piece::StaticBoard()) return;
    squid->IsJumping = false;
    squid->AlignToTile();
    PushTile(squid->GetTile(), 10);
    for (const Tile neighbour : squid->GetTile().GetNeighboors()) PushTile(neighbour, 5);
}

// Moves a squid to its tile along an arc. It arrives there also when its next jump has begun, unless that takes off.
Routine Fly(Jumper jumper, float duration) {
    SquidPiece* squid = jumper.Get();
    if (!squid) co_return;
    squid->DisableSpring();
    squid->IsJumping = true;
    const vec3 from = squid->Owner().LocalPosition(), to = squid->GetTile().LocalPosition();
    co_yield FiberAnimation::Animate(duration, [=, flying = PieceReference(squid), flight = ++squid->Flights](float t) {
        if (!flying || flying->TileIndex() < 0 || flying->Flights != flight) return;
        const vec3 place = from + (to - from) * t;
        flying->Owner().SetLocalPosition({place.x, place.y + 100 * std::sin(std::numbers::pi_v<float> * t), place.z});
    });
}

float AngleBetween(vec2 a, vec2 b) {
    const float lengths = glm::length(a) * glm::length(b);
    return lengths < 1e-15f ? 0 : std::acos(std::clamp(glm::dot(a, b) / lengths, -1.0f, 1.0f));
}

bool CanBeInked(Tile tile) {
    const Piece* piece = tile.IsValid() ? tile.GetPiece() : nullptr;
    return piece && IsExactly<NormalPiece>(*piece) && !tile.FindPiece<InkPiece>() && !tile.FindPiece<SquidPiece>();
}

// Finds a bubble to ink: first among the neighbours, those below before those above, then around each of them.
Tile FindInkTarget(Tile origin, int depth, std::set<int>& tried) {
    static constexpr std::array sortedDirections{BubbleTopology::LeftDown, BubbleTopology::RightDown,
                                                 BubbleTopology::Left,     BubbleTopology::Right,
                                                 BubbleTopology::LeftUp,   BubbleTopology::RightUp};
    if (depth >= static_cast<int>(reach)) return Tile::Invalid;
    for (const Direction direction : sortedDirections) {
        const Tile neighbour = origin.GetNeighboor(direction);
        if (tried.insert(neighbour.Index).second && CanBeInked(neighbour)) return neighbour;
    }
    for (const Direction direction : sortedDirections) {
        const Tile neighbour = origin.GetNeighboor(direction);
        if (!neighbour.IsValid()) continue;
        if (const Tile found = FindInkTarget(neighbour, depth + 1, tried); found.IsValid()) return found;
    }
    return Tile::Invalid;
}

}  // namespace

void SquidModule::Begin(LevelSession& newSession) {
    session = &newSession;
    FindSquidsAtBoard();
    TurnLogic& turn = session->Turn();
    subscriptions.push_back(turn.ShotFired.Subscribe(
        [this](const auto&, ResolveState& state) { resolveState = state.shared_from_this(); }));
    subscriptions.push_back(turn.HitsMarked.Subscribe([this] { HitsMarked(); }));
    subscriptions.push_back(
        turn.PieceCleared.Subscribe([this](TWPiece& piece, int, const HitMark&) { std::erase(squidPieces, &piece); }));
}

void SquidModule::End(LevelSession&) {
    subscriptions.clear();
    runner.Terminate();
}

void SquidModule::FindSquidsAtBoard() {
    for (Piece* piece : session->Turn().Board().GetAllPiecesOnBoard()) {
        auto* squid = dynamic_cast<SquidPiece*>(piece);
        if (squid && std::ranges::find(squidPieces, squid) == squidPieces.end()) squidPieces.push_back(squid);
    }
}

bool SquidModule::IsMarkedForRemoval(const Piece& piece) const {
    return resolveState && resolveState->IsPieceMarkedForRemoval(piece);
}

// ---- Hits

void SquidModule::HitsMarked() {
    if (squidPieces.empty()) return;
    std::vector<Tile> inkTiles = FindInkTiles();
    std::erase_if(squidPieces, [&](SquidPiece* squid) {
        const bool isHit = squid->CurrentState == SquidPiece::State::DirectHit ||
                           squid->CurrentState == SquidPiece::State::ClusterHit ||
                           squid->CurrentState == SquidPiece::State::PowerHit;
        return isHit && squid->TileIndex() >= 0 && Retreat(*squid, inkTiles);  // a squid without a tile is falling
    });
}

// Tiles on which a squid can land: their ink and their bubble stay, and no squid sits there.
std::vector<Tile> SquidModule::FindInkTiles() const {
    std::vector<Tile> tiles = session->Turn().Board().GetOccupiedTiles();
    std::erase_if(tiles, [&](Tile tile) {
        const Piece* main = tile.GetPiece();
        const Piece* ink = tile.FindPiece<InkPiece>();
        return !main || !ink || IsMarkedForRemoval(*main) || IsMarkedForRemoval(*ink) || tile.FindPiece<SquidPiece>();
    });
    return tiles;
}

bool SquidModule::Retreat(SquidPiece& squid, std::vector<Tile>& inkTiles) {
    const bool isByPower = squid.CurrentState == SquidPiece::State::PowerHit;
    const Tile target = isByPower ? Tile::Invalid : FindRetreatTile(squid, inkTiles);
    if (target.IsValid()) {
        std::erase(inkTiles, target);
        runner.Run(RetreatJump(&squid, target));
        return false;
    }
    ShowPoints(squid, isByPower ? Points::POINTS_FOR_SQUID_KILLED_BY_POWER : squid.PointsForRemoving());
    runner.Run(Die(&squid));
    return true;
}

// The nearest tile with ink; among equally near ones, the one that lies most directly away from the hit.
Tile SquidModule::FindRetreatTile(const SquidPiece& squid, const std::vector<Tile>& inkTiles) {
    const Tile origin = squid.GetTile();
    Tile best;
    std::pair<int, float> bestRank{static_cast<int>(reach * reach), std::numeric_limits<float>::infinity()};
    for (const Tile tile : inkTiles) {
        const Coord way = tile.GetCoord() - origin.GetCoord();
        const std::pair rank{way.x * way.x + way.y * way.y,
                             AngleBetween(vec2(tile.LocalPosition() - origin.LocalPosition()), squid.RetreatDir)};
        if (rank >= bestRank) continue;
        best = tile;
        bestRank = rank;
    }
    return best;
}

void SquidModule::ShowPoints(const SquidPiece& squid, int points) const {
    const vec3 place = squid.Owner().Position();
    TurnLogic::PointsSummary& sum = session->Turn().PointsThisTurn;
    sum.Add(points, vec2(place));
    session->AddPoints(points * sum.multiplier);
    SpawnedEffect* effect = EffectPool::Instance().SpawnEffect("DriftingPoints", place, squid.Owner().Layer(),
                                                               {std::to_string(points), squid.GetMatchFlag()});
    if (!effect) return;
    effect->Owner().SetPosition(place - vec3(0, 0, 6));
    if (session->NonMovingEffectRoot)
        effect->Owner().SetParent(session->NonMovingEffectRoot.Get(), SceneObject::Keep::World);
}

Routine SquidModule::RetreatJump(PieceReference<SquidPiece> squid, Tile target) {
    squid->SetTileIndex(target.Index);
    const Jumper jumper(*squid.Get());
    co_yield OnExit{[jumper] { Land(jumper.Get()); }};
    co_yield FiberHelper::Wait(squid->HitTime);
    if (!jumper.Get()) co_return;
    squid->Hurt();
    squid->Hop(1);
    co_yield FiberHelper::Wait(0.13333334f);
    co_yield Fly(jumper, 0.23333333f);
    co_yield FiberHelper::Wait(0.23333333f);
}

Routine SquidModule::Die(PieceReference<SquidPiece> squid) {
    squid->DetachFromBoard();
    co_yield FiberHelper::Wait(squid->HitTime);
    if (squid) squid->Death();
    co_yield FiberHelper::Wait(0.5f);
    if (!squid) co_return;
    // The squid turns over once it has begun to fall.
    co_yield Floaters::AnimateFallingPiece(squid.Get(), nullptr, [](float t, vec3 place, float angle) {
        return vec4(place, t < 0.2f ? 0 : angle + (t - 0.2f) * 1.25f * 180);
    });
    if (squid && Piece::StaticBoard()) Piece::StaticBoard()->DespawnPiece(*squid.Get());
}

// ---- Between the turns

void SquidModule::TurnCompleted(LevelSession&) {
    if (session->Asset()->LevelType() == "EndlessLevel") FindSquidsAtBoard();
    if (squidPieces.empty()) return;
    const int lowestRow = session->Turn().Board().GetLowestRowNr();
    float delay = 0;
    for (SquidPiece* squid : std::vector(squidPieces)) {
        if (squid->TileIndex() < 0 || IsMarkedForRemoval(*squid)) continue;  // it falls
        switch (squid->CurrentState) {
            case SquidPiece::State::Idle:
                if (lowestRow - squid->GetTile().GetCoord().y < visibleRows) SpreadInk(*squid, delay += 0.1f);
                break;
            case SquidPiece::State::Stunned:
                squid->CurrentState = SquidPiece::State::Idle;
                squid->Laugh();
                break;
            case SquidPiece::State::DirectHit:
                squid->CurrentState = SquidPiece::State::Stunned;
                break;
            case SquidPiece::State::ClusterHit:
                squid->CurrentState = SquidPiece::State::Idle;
                squid->Dizzy();
                break;
            case SquidPiece::State::PowerHit:
            case SquidPiece::State::Dead:
                break;
        }
    }
}

void SquidModule::SpreadInk(SquidPiece& squid, float delay) {
    std::set<int> tried;
    const Tile target = FindInkTarget(squid.GetTile(), 0, tried);
    if (!target.IsValid()) return;
    auto* ink = static_cast<InkPiece*>(target.board->SpawnPieceAt(target.Index, {"InkPiece", ""}));
    squid.SetTileIndex(target.Index);
    if (ink) ink->Owner().SetLocalScale(0);
    runner.Run(InkJump(&squid, ink, delay));
}

Routine SquidModule::InkJump(PieceReference<SquidPiece> squid, PieceReference<InkPiece> ink, float delay) {
    const Jumper jumper(*squid.Get());
    co_yield OnExit{[jumper, ink] {
        Land(jumper.Get());
        if (!ink || ink->HasPopped()) return;
        ink->Owner().SetLocalScale(1);
        EffectPool::Instance().SpawnEffect("SquidLandEffect", ink->Owner().Position(), ink->Owner().Layer());
    }};
    co_yield FiberHelper::Wait(delay);
    if (jumper.Get()) squid->Jump(1.4f);
    co_yield FiberHelper::Wait(0.1904762f);
    co_yield Fly(jumper, 0.3952381f);
    co_yield FiberHelper::Wait(0.4047619f);
}
