#include "levelplay/cannon/PowerCombinationLogic.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "levelplay/board/PieceTypes.h"
#include "levelplay/cannon/PowerPieces.h"
#include "levelplay/cannon/PowerPrimitives.h"

using namespace PowerPrimitives;

namespace {

constexpr int centerColumn = 5, wholeWidth = 20;

// Whole rows around this tile, `height` of them.
TopologyHelper Rows(Tile tile, int height) {
    TopologyHelper band;
    band.AddRow(tile, height, 0);
    return band;
}

int DistanceToCenter(Tile tile) { return std::abs(tile.GetCoord().x - centerColumn); }
bool IsNearerToCenter(Tile a, Tile b) { return DistanceToCenter(a) < DistanceToCenter(b); }
bool IsLowerOrNearerToCenter(Tile a, Tile b) {
    const int rowA = a.GetCoord().y, rowB = b.GetCoord().y;
    return rowA != rowB ? rowA > rowB : IsNearerToCenter(a, b);
}

std::vector<std::vector<Tile>> RowsFromTheirCenter(Tile tile, int height) {
    auto rows = Rows(tile, height).GetRowTiles();
    for (auto& row : rows) std::ranges::stable_sort(row, IsNearerToCenter);
    return rows;
}

// The next three functions only show animals and hit nothing.
void FlyLadybirds(Tile tile, IHitResolver& resolver, int height, float delay) {
    const auto band = Rows(tile, height).GetSortedTiles(IsLowerOrNearerToCenter);
    if (!band.empty()) DoLadyBirdColumn(band.front(), resolver, wholeWidth, height, false, delay);
}
void RunMice(Tile tile, IHitResolver& resolver, int height, float delay) {
    for (const auto& row : RowsFromTheirCenter(tile, height))
        QueueEffect(resolver, "WindUpMouseEffect", row.front(), delay);
}
void FlyBees(Tile tile, IHitResolver& resolver, int height) {
    if (!resolver.IsOnlyAsking()) DoBees(Rows(tile, height));
}

// Clears whole rows from left to right.
void Sweep(Tile tile, IHitResolver& resolver, int height) {
    const auto band = Rows(tile, height);
    DoPower(band.GetLeftMostTile(tile.LocalPosition().y), resolver, band, "ButterflyPopEffectCombination", 0.45f,
            0.45f);
}
// Clears all rows at the same time, each from its centre outwards.
void ClearRowsFromTheirCenter(Tile tile, IHitResolver& resolver, int height) {
    for (const auto& row : RowsFromTheirCenter(tile, height)) {
        float delay = 1.3f;
        for (const Tile one : row) {
            resolver.MarkHit(one, HitCause::Power, delay);
            delay += 0.035f;
        }
    }
}

// ---- The combinations

using Logic = void (*)(Tile tile, IHitResolver& resolver);

void Yellow(Tile tile, IHitResolver& resolver) { DoNinjaStarCircle(tile, resolver, 1); }
void Green(Tile tile, IHitResolver& resolver) { DoFrogLine(tile, resolver, 1, 0); }
void Blue(Tile tile, IHitResolver& resolver) { DoLadyBirdColumn(tile, resolver, 1, 7, true, 0); }
void Red(Tile tile, IHitResolver& resolver) { DoExplosion(tile, resolver, 2); }

void RedGreen(Tile tile, IHitResolver& resolver) {
    TopologyHelper shape;
    shape.AddCircle(tile, 2);
    shape.AddRow(tile, 3, 0);
    DoPower(tile, resolver, shape, "ButterflyPopEffect", 0.5f, 0);
}
void RedBlue(Tile tile, IHitResolver& resolver) {
    DoExplosion(tile, resolver, 2);
    DoLadyBirdColumn(tile, resolver, 3, 7, true, 0);
}
void GreenBlue(Tile tile, IHitResolver& resolver) {
    DoFrogLine(tile, resolver, 3, 0);
    DoLadyBirdColumn(tile, resolver, 3, 7, true, 0);
}
void GreenYellow(Tile tile, IHitResolver& resolver) {
    Yellow(tile, resolver);
    Green(tile, resolver);
}
void BlueYellow(Tile tile, IHitResolver& resolver) {
    Yellow(tile, resolver);
    Blue(tile, resolver);
}

void RedGreenBlue(Tile tile, IHitResolver& resolver) {
    FlyLadybirds(tile, resolver, 5, 0);
    RunMice(tile, resolver, 5, 0.15f);
    Sweep(tile, resolver, 5);
}
void RedGreenYellow(Tile tile, IHitResolver& resolver) {
    FlyBees(tile, resolver, 7);
    RunMice(tile, resolver, 7, 0.15f);
    Sweep(tile, resolver, 7);
}
void RedBlueYellow(Tile tile, IHitResolver& resolver) {
    FlyBees(tile, resolver, 7);
    FlyLadybirds(tile, resolver, 7, 0.2f);
    Sweep(tile, resolver, 7);
}
void GreenBlueYellow(Tile tile, IHitResolver& resolver) {
    FlyBees(tile, resolver, 5);
    FlyLadybirds(tile, resolver, 5, 0.2f);
    RunMice(tile, resolver, 5, 0.3f);
    ClearRowsFromTheirCenter(tile, resolver, 5);
}
void All(Tile tile, IHitResolver& resolver) { DoFinalPower(tile, resolver, 11); }

// By the bits of the combination: yellow 1, red 2, blue 4, green 8. Red gains nothing from yellow but the three balls.
constexpr std::array<Logic, 16> combinationLogic{nullptr,   Yellow,          Red,          Red,
                                                 Blue,      BlueYellow,      RedBlue,      RedBlueYellow,
                                                 Green,     GreenYellow,     RedGreen,     RedGreenYellow,
                                                 GreenBlue, GreenBlueYellow, RedGreenBlue, All};

// Notes which tiles a power would hit.
class PowerPreview final : public IHitResolver {
public:
    void QueueAnimation(Routine, float) override {}
    void MarkForRemoval(float, int) override {}
    void MarkForReplacement(const PieceId&, float) override {}
    void MarkHit(Tile tile, HitCause, float) override {
        if (std::ranges::find(tiles, tile.Index, &Tile::Index) == tiles.end()) tiles.push_back(tile);
    }
    const HitMark& Hit() const override { return hit; }
    void QueueEffect(Routine, float) override {}
    bool IsOnlyAsking() const override { return true; }

    std::vector<Tile> tiles;

private:
    HitMark hit;
};

}  // namespace

void PowerCombinationLogic::DoPower(PowerCombination combination, Tile tile, IHitResolver& resolver) {
    if (const Logic logic = combinationLogic.at(static_cast<std::size_t>(combination.colors))) logic(tile, resolver);
}

// Pieces that can't be hit stay, and so do those under a chain.
std::vector<Tile> PowerCombinationLogic::FindHits(PowerCombination combination, Tile tile) {
    std::vector<Tile> hits;
    std::vector<std::pair<PowerCombination, Tile>> powers{{combination, tile}};
    for (std::size_t i = 0; i < powers.size(); ++i) {
        PowerPreview preview;
        DoPower(powers[i].first, powers[i].second, preview);
        for (const Tile at : preview.tiles) {
            const Piece* piece = at.IsValid() ? at.board->MainPieceAt(at.Index) : nullptr;
            if (!piece || IsExactly<MetalPiece>(*piece) || IsExactly<SpikePiece>(*piece) ||
                IsExactly<BumperPiece>(*piece) || at.FindPiece<ChainPiece>() ||
                std::ranges::find(hits, at.Index, &Tile::Index) != hits.end())
                continue;
            hits.push_back(at);
            if (const auto* paw = dynamic_cast<const PowerPieceBase*>(piece))
                powers.emplace_back(paw->Combination(), at);
        }
    }
    return hits;
}
