// The kinds of pieces: which hits act on each, and what it does then. Everything else is as TWPiece has it. Goals,
// extra and stolen balls, and death are the session's affair, which hears of every piece that goes.
#pragma once

#include <concepts>

#include "base/TypeRegistry.h"
#include "levelplay/board/TWPiece.h"

// Makes all kinds known by name.
void RegisterPieceTypes();

// A piece whose colour is set on its template.
class ColoredPiece : public TWPiece {
public:
    static void Describe(auto& type) {
        type.template Extends<TWPiece>().Field("matchColor", &ColoredPiece::matchColor);
    }
    MatchFlag GetMatchFlag() const override { return matchColor; }

protected:
    MatchFlag matchColor{""};
};

// Makes kinds known by name: to PieceDatabase.xml, which gives them their pictures, and to those who check levels.
template <std::derived_from<TWPiece>... Kinds>
void RegisterPieces(std::string module) {
    TypeRegistry::Add(MakeTypeModule<Kinds...>(std::move(module)));
    (AddPieceKind({Name(TypeOf<Kinds>().name), std::derived_from<Kinds, ColoredPiece>, Kinds().TileLayer()}), ...);
}

class NormalPiece : public ColoredPiece {
public:
    static void Describe(auto& type) { type.template Extends<ColoredPiece>(); }
    bool IsBasicPiece() const override { return true; }
};

// A cat to save. The level is won when none is left.
class GoalPiece final : public NormalPiece {
public:
    static void Describe(auto& type) { type.template Extends<NormalPiece>(); }
    bool IsBasicPiece() const override { return false; }
    int PointsForRemoving() const override { return Points::POINTS_FOR_KITTEN; }
    void AfterBoardSetup(Board&) override;  // begins each cat's animation at another moment
};

// Matches every colour. It never stays on the board.
class RainbowPiece final : public TWPiece {
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    bool RemovableAfterClusters() const override { return true; }
};

// Gives the player two balls.
class PlusPiece final : public ColoredPiece {
public:
    static void Describe(auto& type) { type.template Extends<ColoredPiece>(); }
    Routine AnimatePop() override;
};

// Takes two balls away.
class MinusPiece final : public ColoredPiece {
public:
    static void Describe(auto& type) { type.template Extends<ColoredPiece>(); }
};

// Contains a present for the player.
class BonusPiece final : public ColoredPiece {
public:
    static void Describe(auto& type) { type.template Extends<ColoredPiece>(); }
};

// Fills the cat of its colour.
class FillPowerPiece final : public ColoredPiece {
public:
    static void Describe(auto& type) { type.template Extends<ColoredPiece>(); }
};

// Has another colour after every turn.
class MorphPiece final : public ColoredPiece {
public:
    static void Describe(auto& type) { type.template Extends<ColoredPiece>(); }
    void UpdateMatchFlag(MatchFlag newColor);

    // A piece that comes from the pool begins with the colour of its template again.
    void TakenFromPool() override;

private:
    MatchFlag firstColor;
};

// Takes the colour of a bubble that pops beside it.
class FrozenPiece final : public TWPiece {
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    void Hit(IHitResolver& resolver) override;

private:
    Routine AnimateShatter();
};

// Holds up its neighbours like the top row does, until a ball touches it.
class CloudPiece final : public TWPiece {
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    void Hit(IHitResolver& resolver) override;
    Routine AnimateDandelionExplode();
};

// The level is lost when a ball touches it.
class DeathPiece final : public TWPiece {
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    void Hit(IHitResolver& resolver) override;

private:
    Routine AnimateSplatter();
};

// Hits do nothing to the next three kinds, which leave the board only by falling.
class MetalPiece final : public TWPiece {
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    void Hit(IHitResolver&) override {}
};
class SpikePiece final : public TWPiece {  // pops every ball that stays beside it
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    void Hit(IHitResolver&) override {}
};
class BumperPiece final : public TWPiece {  // throws shots back like a square
public:
    static void Describe(auto& type) {
        type.template Extends<TWPiece>().Field("spriteNames", &BumperPiece::spriteNames);
    }
    bool IsRotatable() const override { return true; }
    void SpawnedByBoard(Board&) override;  // each looks a little different
    void Hit(IHitResolver&) override {}

private:
    std::vector<std::string> spriteNames;
};

// What locks and chains have in common: they lie on a bubble, along a line, and start to move a while after they came
// there.
class BindingPiece : public TWPiece {
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    int TileLayer() const override { return 1; }
    bool IsAttachment() const override { return true; }
    bool IsRotatable() const override { return true; }
    void SpawnedByBoard(Board& board) override;

protected:
    void Tick() override;
    Routine RemovalAnimation(const char* fallEffect);

private:
    float delayToAnimate = 0;
};

// When its bubble is hit it breaks the chains in line with it, one after another.
class LockPiece final : public BindingPiece {
public:
    static void Describe(auto& type) { type.template Extends<BindingPiece>(); }
    bool PreventFurtherClustering() const override { return true; }
    void SpawnedByBoard(Board& board) override;
    void Hit(IHitResolver& resolver) override;

private:
    static void BreakNeighboorChain(Tile origin, Direction direction, IHitResolver& resolver, int step);
    bool hasTriggered = false;
};

// Holds its bubble: neither clusters nor hits reach it. Only a lock breaks it.
class ChainPiece final : public BindingPiece {
public:
    static void Describe(auto& type) { type.template Extends<BindingPiece>(); }
    bool PreventClustering() const override { return true; }
    bool BlockHitsOnPiecesUnderneath() const override { return true; }
    void Hit(IHitResolver& resolver) override;
};

// Hides the colour of its bubble, so that it can't cluster, until something happens beside it.
class InkPiece final : public TWPiece {
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    int TileLayer() const override { return 2; }
    bool IsAttachment() const override { return true; }
    bool PreventClustering() const override { return true; }
    bool HasPopped() const { return hasPopped; }
    void SpawnedByBoard(Board&) override { hasPopped = false; }
    void Hit(IHitResolver& resolver) override;
    Routine AnimatePop() override;

private:
    bool hasPopped = false;
};
