#include <algorithm>
#include <set>

#include <fmt/format.h>

#include "levels/BubbleTopology.h"
#include "levels/LevelAsset.h"

namespace {

class Checker {
public:
    explicit Checker(const LevelAsset& level) : level(level), grid(LevelAsset::NumTilesX, LevelAsset::maxRows, 1) {}

    std::vector<LevelProblem> Check() {
        if (static_cast<int>(level.tiles.size()) > grid.Count()) {
            Complain("a board has {} tiles at most", grid.Count());
            return problems;
        }
        for (const auto& info : level.spawnInfos) {
            if (!info.id.matchFlag.IsEmpty() && !Contains(spawnColors, info.id.matchFlag))
                spawnColors.push_back(info.id.matchFlag);
        }
        CheckTiles();
        if (problems.empty()) CheckHanging();
        CheckRules();
        return problems;
    }

private:
    template <class... Arguments>
    void Complain(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
        problems.push_back({place, fmt::format(text, std::forward<Arguments>(arguments)...)});
    }
    static bool Contains(const auto& list, const auto& value) { return std::ranges::find(list, value) != list.end(); }
    static bool IsPlain(MatchFlag color) {
        return color == MatchFlag::Red || color == MatchFlag::Blue || color == MatchFlag::Green ||
               color == MatchFlag::Yellow || color == MatchFlag::Purple;
    }

    void CheckTiles() {
        for (place = 0; place < static_cast<int>(level.tiles.size()); ++place) {
            const auto& tile = level.tiles[static_cast<std::size_t>(place)];
            if (tile.piece.id.IsEmpty()) continue;
            std::set<int> layers;
            CheckPiece(tile.piece, layers);
            if (layers != std::set{0}) Complain("'{}' does not stand by itself", tile.piece.id.ToString());
            for (const auto& attachment : tile.attachments) CheckPiece(attachment, layers);
            CheckLock(tile);
        }
        place = -1;
        if (level.CountCats() == 0) Complain("there is nobody to save: a level needs a GoalPiece");
    }

    void CheckPiece(const PuzzleLevel::TileElementInfo& element, std::set<int>& layers) {
        const PieceKind* kind = FindPieceKind(element.id.typeName);
        if (!kind) return Complain("there is no piece '{}' among the PieceKinds", element.id.ToString());
        const MatchFlag color = element.id.matchFlag;
        const auto& groups = LevelAsset::RANDOM_GROUPS();
        const auto group = std::ranges::find(groups, color) - groups.begin();
        const bool isGroup = group < std::ssize(groups), isAny = color == MatchFlag("?");
        if (kind->hasColor ? !IsPlain(color) && !isGroup && !isAny : !color.IsEmpty())
            Complain("'{}' has no such colour", element.id.ToString());
        if (isGroup && group >= std::ssize(spawnColors))
            Complain("colour group {} needs that many more colours among the balls", group);
        if (isAny && spawnColors.empty()) Complain("the balls have no colour that could be drawn");
        if (isAny && kind->name == Name("FillPowerPiece") && !HasColoredPower())
            Complain("no power has the colour of a ball, so none can be filled");
        if (kind->name == Name("MorphPiece") && spawnColors.empty()) Complain("the balls have no colours to change to");
        if (!layers.insert(kind->layer).second) Complain("two pieces want to lie on layer {}", kind->layer);
        if (kind->layer == 1 && element.direction % 60 != 0)
            Complain("a lock or chain points along the grid: 0, 60, 120, 180, 240 or 300 degrees");
    }

    // Whether a power has the colour of a ball, also when the level is played as a hard one.
    bool HasColoredPower() const {
        const auto hasAny = [&](const std::vector<MatchFlag>& powers) {
            return std::ranges::any_of(spawnColors, [&](MatchFlag color) { return Contains(powers, color); });
        };
        const auto& hard = level.hardLevelParameters;
        return hasAny(level.enabledPowerupColors) && (!hard || hasAny(hard->enabledPowerupColors));
    }

    // A lock must lie on a piece that stays when a ball lands beside it. Otherwise the piece goes, and nothing can hit
    // the lock any more.
    void CheckLock(const PuzzleLevel::TileInfo& tile) {
        const Name main = tile.piece.id.typeName;
        const bool isLocked = std::ranges::any_of(
            tile.attachments, [](const auto& attachment) { return attachment.id.typeName == Name("LockPiece"); });
        if (isLocked && (main == Name("CloudPiece") || main == Name("DeathPiece")))
            Complain("a lock can't lie on '{}'", main.Text());
    }

    // Finds pieces that hang on nothing. They would fall at the first shot, even if it misses.
    void CheckHanging() {
        const auto isThere = [&](int index) {
            return index >= 0 && index < std::ssize(level.tiles) &&
                   !level.tiles[static_cast<std::size_t>(index)].piece.id.IsEmpty();
        };
        const auto isCloud = [&](int index) {
            return level.tiles[static_cast<std::size_t>(index)].piece.id.typeName == Name("CloudPiece");
        };
        std::vector<int> reached;
        std::vector<bool> isHeld(level.tiles.size());
        int topRow = -1;
        for (int i = 0; i < std::ssize(level.tiles); ++i) {
            if (!isThere(i)) continue;
            const int row = grid.GetCoordFromIndex(i).y;
            if (topRow < 0) topRow = row;
            if (row != topRow && !isCloud(i)) continue;
            reached.push_back(i);
            isHeld[static_cast<std::size_t>(i)] = true;
        }
        for (std::size_t i = 0; i < reached.size(); ++i) {
            for (const int neighbour : grid.AllValidNeighbours(reached[i])) {
                if (!isThere(neighbour) || isHeld[static_cast<std::size_t>(neighbour)]) continue;
                isHeld[static_cast<std::size_t>(neighbour)] = true;
                reached.push_back(neighbour);
            }
        }
        for (place = 0; place < std::ssize(level.tiles); ++place) {
            if (!isThere(place) || isHeld[static_cast<std::size_t>(place)]) continue;
            Complain("this piece hangs on nothing");
            break;
        }
        for (place = 0; place < std::ssize(level.tiles); ++place) {
            if (!isThere(place) || !isCloud(place)) continue;
            if (std::ranges::none_of(grid.AllValidNeighbours(place),
                                     [&](int neighbour) { return isThere(neighbour) && !isCloud(neighbour); }))
                Complain("this cloud holds nothing, and would burst at the first shot");
        }
        place = -1;
    }

    void CheckRules() {
        CheckMoves(level.moves);
        if (level.spawnInfos.empty())
            Complain("there are no balls to draw: a level needs spawnInfos");
        else if (std::ranges::all_of(level.spawnInfos, [](const auto& info) { return info.chance == 0; }))
            Complain("no ball would ever be drawn: one of the spawnInfos needs a chance");
        for (const auto& info : level.spawnInfos) CheckBall(info.id);
        for (const auto& info : level.spawnInfos) {
            if (!(info.chance >= 0 && info.chance < 1e6f)) Complain("'{}' has no sensible chance", info.id.ToString());
        }
        for (PieceId id : level.firstPieces) {
            const bool isLeftToChance =
                id.matchFlag == MatchFlag("?") || Contains(LevelAsset::RANDOM_GROUPS(), id.matchFlag);
            CheckBall(isLeftToChance ? PieceId{id.typeName, MatchFlag::Red} : id);
        }
        CheckThresholds(level.starThresholds);
        CheckPowers(level.enabledPowerupColors);
        CheckCharge(level.overrideChargeAmount);
        CheckLessons();
        if (level.hardLevelParameters) {
            CheckMoves(level.hardLevelParameters->moves);
            CheckThresholds(level.hardLevelParameters->starThresholds);
            CheckPowers(level.hardLevelParameters->enabledPowerupColors);
            CheckCharge(level.hardLevelParameters->overrideCharge);
        }
    }

    void CheckBall(const PieceId& id) {
        const PieceKind* kind = FindPieceKind(id.typeName);
        if (!kind || kind->layer != 0 || (kind->hasColor ? !IsPlain(id.matchFlag) : !id.matchFlag.IsEmpty()))
            Complain("'{}' is no ball", id.ToString());
    }
    // The number of balls is limited, because each remaining one flies up by itself when the level is won.
    void CheckMoves(int moves) {
        if (moves < 1 || moves > LevelAsset::maxMoves) Complain("a level has 1 to {} moves", LevelAsset::maxMoves);
    }
    void CheckThresholds(const std::vector<int>& thresholds) {
        if (thresholds.size() != 3 || !std::ranges::is_sorted(thresholds) || thresholds[0] < 0)
            Complain("starThresholds are three numbers, each as large as the one before");
    }
    void CheckPowers(const std::vector<MatchFlag>& colors) {
        std::vector<MatchFlag> seen;
        for (const MatchFlag color : colors) {
            if (!IsPlain(color) || color == MatchFlag::Purple) Complain("no cat has the colour '{}'", color.Text());
            if (Contains(seen, color)) Complain("the {} cat is there twice", color.Text());
            seen.push_back(color);
        }
    }
    void CheckCharge(int charge) {
        if (charge < 0) Complain("a cat can't need {} bubbles", charge);
    }
    // Lessons may only name tiles of the level, or of the row below it, where balls come to rest.
    void CheckLessons() {
        const int end = static_cast<int>(level.tiles.size()) + 2 * LevelAsset::NumTilesX - 1;
        for (const TutorialStep& step : level.tutorialSteps) {
            std::vector<int> tiles = step.activeTiles;
            if (step.pointAtTile >= 0) tiles.push_back(step.pointAtTile);
            for (const int tile : tiles)
                if (tile < 0 || tile >= end) Complain("a lesson speaks of tile {}, where nothing is", tile);
        }
    }

    const LevelAsset& level;
    BubbleTopology grid;
    std::vector<MatchFlag> spawnColors;
    std::vector<LevelProblem> problems;
    int place = -1;
};

}  // namespace

std::vector<LevelProblem> CheckLevel(const LevelAsset& level) { return Checker(level).Check(); }
