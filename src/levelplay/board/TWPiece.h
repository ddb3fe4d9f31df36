#pragma once

#include "levelplay/board/Piece.h"
#include "levelplay/board/Tile.h"
#include "runtime/Routine.h"

class IHitResolver;
class LevelSession;
class ResolveState;
class SpawnedEffect;

// A piece that takes part in turns. It answers each hit by itself, through the resolver that it is handed: by hitting
// others, by going, by becoming another piece. What its kind does stands in PieceTypes.h.
class TWPiece : public Piece {
public:
    static void Describe(auto& type) { type.template Extends<Piece>(); }

    // How its tile takes part in clusters and hits.
    virtual bool PreventFurtherClustering() const { return false; }  // joins one, but doesn't pass it on
    virtual bool PreventClustering() const { return false; }
    virtual bool BlockHitsOnPiecesUnderneath() const { return false; }

    virtual int PointsForRemoving() const { return Points::POINTS_FOR_BUBBLE; }
    virtual void Hit(IHitResolver& resolver);
    // Whether the piece goes right after the turn that placed it, as it does beside a spike.
    virtual bool RemovableAfterClusters() const;
    void RemoveAfterClustersIfAble(ResolveState& state);
    virtual void Initialize(LevelSession&) {}

    virtual Routine AnimatePop();
    virtual Routine AnimateRainbowPop();
    Routine AnimateHide();

    Tile GetTile() const { return {StaticBoard(), TileIndex()}; }

    // Pieces sway when a ball lands near them.
    virtual bool CanMoveBySpring() const { return true; }
    void ActivateSpring(vec3 otherWorldPosition, float force);
    void DisableSpring() { doSpring = false; }

    void AlignToTile() override;
    void TakenFromPool() override;

protected:
    void Update() override { Tick(); }
    virtual void Tick();
    // An effect of the pool where the piece is. Overlay: above everything on the board.
    SpawnedEffect* SpawnEffectHere(const char* name, bool isOverlay = false) const;  // null when there is none

private:
    vec3 restingPos{0}, velocity{0};
    bool doSpring = false;
};

// Whether the piece is exactly of this class, and not of a derived one.
template <class T>
bool IsExactly(const Piece& piece) {
    return &piece.Type() == &TypeOf<T>();
}

template <class T>
T* Tile::FindPiece() const {
    for (Piece* piece : Pieces()) {
        if (T* found = dynamic_cast<T*>(piece)) return found;
    }
    return nullptr;
}
