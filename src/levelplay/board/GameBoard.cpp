#include "levelplay/board/GameBoard.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>

#include "levelplay/board/Clusters.h"
#include "levelplay/board/TWPiece.h"
#include "levelplay/session/LevelVisuals.h"
#include "runtime/FiberAnimation.h"
#include "runtime/Random.h"

namespace {

constexpr float tileSize = 50;

bool Contains(const std::vector<MatchFlag>& colors, MatchFlag color) {
    return std::ranges::find(colors, color) != colors.end();
}

MatchFlag TakeFirst(std::vector<MatchFlag>& colors) {
    const MatchFlag first = colors.front();
    colors.erase(colors.begin());
    return first;
}

int GroupOf(MatchFlag color) {
    const auto& groups = LevelAsset::RANDOM_GROUPS();
    const auto found = std::ranges::find(groups, color);
    return found == groups.end() ? -1 : static_cast<int>(found - groups.begin());
}

}  // namespace

GameBoard::GameBoard(ILevelSession& session)
    : session(session), topology(BubbleTopology::CreateFromTotal(LevelAsset::NumTilesX, 1999, 1)) {}

// ---- Building

void GameBoard::BuildLevel() {
    level = session.Asset();
    TileSize = tileSize;
    boardSize = TileSize * vec2(topology.TotalWidth(), topology.TotalHeight());
    if (ShouldSpawnNormalLevelTiles() && level) SetupPiecesFromLevel(level->tiles);
    MakeTopLine();
}

void GameBoard::MakeTopLine() {
    SceneObject* original = LevelVisuals::Instance().topLine.Get();
    if (!original) return;
    SceneObject& line = SceneObject::Clone(*original, &Root());
    line.SetLayerOfTree(Root().Layer());
    auto& element = line.Need<UIElement>();
    line.SetLocalScale(1);
    line.SetLocalPosition({0, element.Size().y * 0.5f - GetTrimmedTop(), 0});
    element.SetSize({boardSize.x, 16});
}

void GameBoard::SetupPiecesFromLevel(const std::vector<PuzzleLevel::TileInfo>& tiles) {
    trimmedTopIndex = 0;  // when a board grows, rows above the former top are filled, too
    std::vector<MatchFlag> usedByFillPower;
    std::vector<int> leftToChance;
    for (int i = 0; i < std::ssize(tiles); ++i) {
        const auto& [element, attachments] = tiles[static_cast<std::size_t>(i)];
        if (element.id.IsEmpty()) continue;
        const MatchFlag color = element.id.matchFlag;
        if (PieceDb().MatchFlagIsTokenOnly(color))
            leftToChance.push_back(i);
        else if (Piece* piece = SpawnPieceAt(i, element.id))
            piece->SetDirection(element.direction);
        if (element.id.typeName == Name("FillPowerPiece") && GroupOf(color) >= 0 && !Contains(usedByFillPower, color))
            usedByFillPower.push_back(color);
        for (const auto& attachment : attachments) {
            if (Piece* piece = SpawnPieceAt(i, attachment.id)) piece->SetDirection(attachment.direction);
        }
    }

    ChooseColorGroups(usedByFillPower);
    Shuffle(leftToChance);
    const auto powerColors = session.AdjustedEnabledPowerupColors();
    for (const int i : leftToChance) {
        PieceId id = tiles[static_cast<std::size_t>(i)].piece.id;
        if (const int group = GroupOf(id.matchFlag); group >= 0) {
            id.matchFlag = group < std::ssize(colorGroups) ? colorGroups[static_cast<std::size_t>(group)] : MatchFlag();
        } else {
            const bool needsPower = id.typeName == Name("FillPowerPiece");
            const auto colors =
                session.GetSpawnColors([&](MatchFlag color) { return !needsPower || Contains(powerColors, color); });
            id.matchFlag = colors.empty() ? MatchFlag() : PickRandom(colors);
        }
        if (!id.matchFlag.IsEmpty()) SpawnPieceAt(i, id);
    }

    const auto occupied = OccupiedTileIndexes();
    trimmedTopRow = occupied.empty() ? 0 : topology.GetCoordFromIndex(occupied.front()).y;
    trimmedTopIndex = topology.GetIndexFromCoord({0, trimmedTopRow});
    for (Piece* piece : GetAllPiecesOnBoard()) {
        piece->AlignToTile();
        if (piece->TileIndex() < std::ssize(tiles))
            piece->AfterBoardSetup(*this);  // the other pieces of a board that has grown were set up before
    }
    totalRows += 2 * (static_cast<int>(tiles.size()) / topology.NumTilesInTwoRows());
}

void GameBoard::MovePiecesDown(int rows) {
    auto pieces = GetAllPiecesOnBoard();
    std::ranges::reverse(pieces);  // begins with the lowest, so that each piece moves to an empty tile
    for (Piece* piece : pieces) piece->SetTileIndex(piece->TileIndex() + rows / 2 * topology.NumTilesInTwoRows());
    const float way = TileSize * static_cast<float>(rows) * BubbleTopology::LINE_DIST_FACTOR;
    if (!pieces.empty()) Root().SetLocalPosition(Root().LocalPosition() + vec3(0, way * Root().LocalScale().y, 0));
    MovedDown.Raise(way);
}

// Chooses the colours of the groups. Groups whose bubbles fill a cat get the colours of cats, as long as there are
// enough of them.
void GameBoard::ChooseColorGroups(const std::vector<MatchFlag>& usedByFillPower) {
    if (usedByFillPower.empty()) {
        colorGroups = session.GetSpawnColors();
        return Shuffle(colorGroups);
    }
    auto power = session.AdjustedEnabledPowerupColors();
    auto rest = session.GetSpawnColors([&](MatchFlag color) { return !Contains(power, color); });
    Shuffle(power);
    Shuffle(rest);
    colorGroups.assign(session.GetSpawnColors().size(), MatchFlag());
    for (const MatchFlag mark : usedByFillPower) {
        const int group = GroupOf(mark);
        auto& colors = power.empty() ? rest : power;
        if (group < std::ssize(colorGroups) && !colors.empty())
            colorGroups[static_cast<std::size_t>(group)] = TakeFirst(colors);
    }
    rest.insert(rest.end(), power.begin(), power.end());
    Shuffle(rest);
    for (MatchFlag& color : colorGroups) {
        if (color.IsEmpty() && !rest.empty()) color = TakeFirst(rest);
    }
}

// ---- The place on the screen

void GameBoard::FitToEnclosingElement(UIElement& element) {
    enclosingElement = &element;
    Root().SetParent(&element.Owner());
    const float scale = element.Size().x / boardSize.x;
    Root().SetLocalScale({scale, scale, 1});
    Root().SetLocalPosition(CalculateScrollPosition());
}

vec3 GameBoard::CalculateScrollPosition() const {
    if (!enclosingElement) return vec3(0);
    const float scale = Root().LocalScale().y, tile = scale * TileSize;
    const Piece* lowest = GetLowestPiece();
    const float lowerEdge =
        lowest ? GetTilePosition(lowest->TileIndex()).y * scale - tile * 0.5f : std::numeric_limits<float>::max();
    const Rect rect = enclosingElement->GetRectInWorldPos();
    const SceneObject& parent = *Root().Parent();
    const float bottom = parent.PointToLocal({0, rect.y, 0}).y;
    const float top =
        parent
            .PointToLocal(
                {0, rect.Top() + tile * static_cast<float>(trimmedTopRow) * BubbleTopology::LINE_DIST_FACTOR, 0})
            .y;
    return {0, std::max(bottom - lowerEdge, top), 0};
}

Routine GameBoard::AnimatePanToBottom() { return AnimatePanTo(CalculateScrollPosition().y); }

Routine GameBoard::AnimatePanTo(float targetY) {
    const vec3 start = Root().LocalPosition(), end{start.x, targetY, start.z};
    const float difference = std::abs(targetY - start.y);
    if (difference <
        std::max(1e-6f * std::max(std::abs(targetY), std::abs(start.y)), 8 * std::numeric_limits<float>::denorm_min()))
        co_return;
    while (AllowedToPanFunction && !AllowedToPanFunction()) co_yield NextFrame{};
    co_yield FiberAnimation::MoveLocalTransform(&Root(), start, end, Curve::EaseInOut(0, 0, 1, 1), difference / 500);
}

vec3 GameBoard::GetBoardRowNrWorldPosition(int row) const {
    return Root().PointToWorld({0, static_cast<float>(-row) * TileSize * BubbleTopology::LINE_DIST_FACTOR, 0});
}
vec3 GameBoard::WorldPosInBoardSpace(vec3 world) const { return Root().Parent()->PointToLocal(world); }

// ---- Rows and colours

// The main piece on the first tile of the lowest row. Tiles without a main piece don't count.
Piece* GameBoard::GetLowestPiece() const {
    Piece* lowest = nullptr;
    int lowestRow = -1;
    const auto occupied = OccupiedTileIndexes();
    for (auto index = occupied.rbegin(); index != occupied.rend(); ++index) {
        Piece* piece = MainPieceAt(*index);
        if (!piece) continue;
        const int row = topology.GetCoordFromIndex(*index).y;
        if (row < lowestRow) break;
        lowest = piece;
        lowestRow = row;
    }
    return lowest;
}

int GameBoard::GetLowestRowNr() const {
    const Piece* lowest = GetLowestPiece();
    return lowest ? topology.GetCoordFromIndex(lowest->TileIndex()).y : 0;
}

std::vector<MatchFlag> GameBoard::GetColorsAmongPieces(bool withinBoundsOnly) const {
    std::vector<MatchFlag> colors;
    const int lowestRow = GetLowestPiece() ? GetLowestRowNr() : 0;
    for (const int index : OccupiedTileIndexes()) {
        const Piece* piece = MainPieceAt(index);
        if (!piece || (withinBoundsOnly && lowestRow - topology.GetCoordFromIndex(index).y >= 10)) continue;
        const MatchFlag color = piece->GetMatchFlag();
        if (!color.IsEmpty() && !Contains(colors, color)) colors.push_back(color);
    }
    return colors;
}

std::vector<MatchFlag> GameBoard::GetColorsWithinReach() {
    std::vector<MatchFlag> colors;
    std::set<int> seen;
    std::vector<Tile> way{GetTile(topology.Count() - 1)};
    for (std::size_t i = 0; i < way.size(); ++i) {
        for (const Tile tile : way[i].GetNeighboors()) {
            if (tile.Disabled() || !seen.insert(tile.Index).second) continue;
            const TWPiece* piece = tile.MainPiece();
            if (!tile.IsOccupied())
                way.push_back(tile);
            else if (piece && Clusters::TileCanBeClustered(tile, *piece) && !Contains(colors, piece->GetMatchFlag()))
                colors.push_back(piece->GetMatchFlag());
        }
    }
    return colors;
}

bool GameBoard::IsFree(vec2 low, vec2 high) const {
    const vec2 radius(TileSizeInParentSpace() / 2);
    return std::ranges::none_of(GetAllPiecesOnBoard(), [&](const Piece* piece) {
        const vec2 place(piece->Owner().Position());
        return glm::all(glm::greaterThan(place + radius, low)) && glm::all(glm::lessThan(place - radius, high));
    });
}

std::vector<Piece*> GameBoard::GetAllPiecesOnBoard() const {
    std::vector<Piece*> all;
    for (const int index : OccupiedTileIndexes()) {
        const auto& pieces = GetPiecesAtTileIndex(index);
        all.insert(all.end(), pieces.begin(), pieces.end());
    }
    return all;
}

std::vector<PuzzleLevel::TileInfo> GameBoard::WriteTiles() const {
    std::vector<PuzzleLevel::TileInfo> tiles;
    for (const int index : OccupiedTileIndexes()) {
        const int pairs = index / topology.NumTilesInTwoRows() + 1;
        tiles.resize(std::max(tiles.size(), static_cast<std::size_t>(pairs * topology.NumTilesInTwoRows())));
        auto& tile = tiles[static_cast<std::size_t>(index)];
        for (const Piece* piece : GetPiecesAtTileIndex(index)) {
            const PuzzleLevel::TileElementInfo element{piece->TypeId(), 0, piece->GetDirection()};
            if (piece->TileLayer() == 0)
                tile.piece = element;
            else
                tile.attachments.push_back(element);
        }
        std::ranges::reverse(tile.attachments);
    }
    return tiles;
}
