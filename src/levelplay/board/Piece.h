#pragma once

#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "levels/PieceId.h"

class Board;

// What a piece is worth.
namespace Points {

inline constexpr int POINTS_FOR_BUBBLE = 10;
inline constexpr int POINTS_FOR_UNATTACHED = 20;
inline constexpr int POINTS_FOR_SQUID_KILLED_BY_POWER = 200;
inline constexpr int POINTS_FOR_KITTEN = 500;
inline constexpr int POINTS_FOR_UNUSED_TURN = 500;
inline constexpr int POINTS_FOR_UNUSED_POWER_CAT = 2000;

}  // namespace Points

// Anything that can lie on the board: a kind, which is its class, in a colour. Pieces are used again and again, so
// whoever remembers one beyond a turn also remembers its Serial, which changes as soon as it has gone.
class Piece : public Component {
public:
    static void Describe(Description<Piece>& type);

    PieceId TypeId() const;
    virtual int TileLayer() const { return 0; }  // 0 is the main piece of a tile; attachments lie on higher ones
    virtual int NumberOfVariants() const { return 1; }
    virtual MatchFlag GetMatchFlag() const { return MatchFlag::NotMatchable; }
    virtual bool IsBasicPiece() const { return false; }
    virtual bool IsAttachment() const { return false; }
    virtual bool IsRotatable() const { return false; }

    virtual void SpawnedByBoard(Board&) {}
    virtual void AfterBoardSetup(Board&) {}
    virtual void TakenFromPool();
    void ReturnedToPool() { ++serial; }
    virtual void DetachFromBoard() { SetTileIndex(-1); }
    // Puts it where its tile is.
    virtual void AlignToTile();

    int TileIndex() const { return tileIndex; }  // -1 when it is on no tile
    void SetTileIndex(int index);
    int GetDirection() const { return direction; }  // degrees
    void SetDirection(int degrees);
    unsigned Serial() const { return serial; }

    // There is one board at a time.
    static Board* StaticBoard() { return board; }
    static void SetStaticBoard(Board* current) { board = current; }

    int prewarmAmount = 0;  // on the template: how many the board makes beforehand

private:
    static inline Board* board = nullptr;
    mutable Name typeName;
    int tileIndex = -1, direction = 0;
    unsigned serial = 0;
};

// Darkens a piece that is not meant just now.
class PieceVisuals : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    bool Highlighted() const { return highlighted; }
    void SetHighlighted(bool value) {
        if (highlighted == value) return;
        highlighted = value;
        VisualsChanged();
    }

protected:
    virtual void VisualsChanged() = 0;

private:
    bool highlighted = true;
};

// All sprites and puppets of the piece.
class PieceSpriteVisuals final : public PieceVisuals {
public:
    static void Describe(auto& type) { type.template Extends<PieceVisuals>(); }

protected:
    void VisualsChanged() override;
};
