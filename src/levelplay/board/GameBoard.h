#pragma once

#include <functional>
#include <vector>

#include "base/Event.h"
#include "levelplay/board/Board.h"
#include "levelplay/session/ILevelSession.h"
#include "levels/LevelAsset.h"
#include "runtime/Routine.h"
#include "ui/UIElement.h"

// The board of a level: builds it from the level's tiles, with the colours that are left to chance, fits it into the
// screen, and moves it so that the lowest bubble can be seen.
class GameBoard : public Board {
public:
    explicit GameBoard(ILevelSession& session);

    const BubbleTopology& Topology() const override { return topology; }
    vec3 TileOffset() const override { return {-(LevelAsset::NumTilesX - 1) * 0.5f, -0.5f, 0}; }
    bool TileIndexDisabled(int index) const override { return index < trimmedTopIndex; }

    void BuildLevel() override;
    // Adds the pieces of these tiles, whose place in the list is their index.
    void SetupPiecesFromLevel(const std::vector<PuzzleLevel::TileInfo>& tiles);

    vec2 Size() const { return boardSize; }
    const std::vector<MatchFlag>& ColorGroups() const { return colorGroups; }
    Event<float> MovedDown;  // raised when new rows push the board's content down; tells how far, in its own space

    // Fits the board into its part of the screen. The root hangs from the upper edge of the element, and is lifted as
    // far as the lowest bubble needs it.
    void FitToEnclosingElement(UIElement& element);
    vec3 CalculateScrollPosition() const;
    Routine AnimatePanToBottom();
    Routine AnimatePanTo(float targetY);
    std::function<bool()> AllowedToPanFunction;  // while it returns false, the board waits before it pans
    float TileSizeInParentSpace() const { return Root().LocalScale().y * TileSize; }
    float GetBoardRowNrInWorldSpace(int row) const {
        return TileSizeInParentSpace() * static_cast<float>(row) * BubbleTopology::LINE_DIST_FACTOR;
    }
    vec3 GetBoardRowNrWorldPosition(int row) const;
    vec3 WorldPosInBoardSpace(vec3 world) const;

    // Rows. Those above the first bubble are not used.
    bool TileIndexIsAtTop(int index) const { return topology.GetCoordFromIndex(index).y == trimmedTopRow; }
    float GetTrimmedTop() const {
        return TileSize * static_cast<float>(trimmedTopRow) * BubbleTopology::LINE_DIST_FACTOR;
    }
    Piece* GetLowestPiece() const;  // null when there is none
    int GetLowestRowNr() const;
    int GetNumberOfRowsClearedByPlayer() const { return std::max(0, totalRows - 1 - GetLowestRowNr()); }
    int TotalRows() const { return totalRows; }

    std::vector<MatchFlag> GetColorsAmongPieces(bool withinBoundsOnly) const;
    // The colours of bubbles that a ball can touch and match: there is a way to them from below.
    std::vector<MatchFlag> GetColorsWithinReach();
    std::vector<Piece*> GetAllPiecesOnBoard() const;
    bool IsFree(vec2 low, vec2 high) const;  // no bubble touches what lies between these places of the world
    // For tools and tests: the board as a level would have it.
    std::vector<PuzzleLevel::TileInfo> WriteTiles() const;

protected:
    virtual bool ShouldSpawnNormalLevelTiles() const { return true; }
    // Makes room for so many rows, an even number, above the others.
    void MovePiecesDown(int rows);

private:
    void ChooseColorGroups(const std::vector<MatchFlag>& usedByFillPower);
    void MakeTopLine();

    ILevelSession& session;
    std::shared_ptr<const LevelAsset> level;
    BubbleTopology topology;
    std::vector<MatchFlag> colorGroups;
    Handle<UIElement> enclosingElement;
    vec2 boardSize{0};
    int trimmedTopRow = 0, trimmedTopIndex = 0, totalRows = 0;
};
