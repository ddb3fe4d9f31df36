#include "levels/EndlessLevel.h"

#include <algorithm>

#include "base/Errors.h"
#include "runtime/Codecs.h"
#include "runtime/Random.h"

void EndlessLevel::Describe(Description<EndlessLevel>& type) {
    type.Extends<LevelAsset>()
        .Field("endlessLevelBlocksEasy", &EndlessLevel::endlessLevelBlocksEasy)
        .Field("endlessLevelBlocksMedium", &EndlessLevel::endlessLevelBlocksMedium)
        .Field("endlessLevelBlocksHard", &EndlessLevel::endlessLevelBlocksHard);
}

void EndlessLevel::Loaded() {
    if (endlessLevelBlocksHard.empty() || endlessLevelBlocksMedium.empty() || endlessLevelBlocksEasy.size() < 2)
        Fail(": an endless level needs a hard block, a medium one, and two that are easy");
    tiles.clear();
    std::string hashes;
    for (auto* blocks : {&endlessLevelBlocksEasy, &endlessLevelBlocksMedium, &endlessLevelBlocksHard}) {
        for (EndlessLevelBlock& block : *blocks) {
            Load(block);
            hashes += contentHash;
            tiles.insert(tiles.end(), block.tiles.begin(), block.tiles.end());
        }
    }
    contentHash = Codecs::CreateMd5(hashes);
}

// Reads and checks the block as if it were a level with the same rules.
void EndlessLevel::Load(EndlessLevelBlock& block) {
    LevelAsset level;
    level.rows = block.rows;
    level.legend = legend;
    level.moves = moves;
    level.starThresholds = starThresholds;
    level.spawnInfos = spawnInfos;
    level.enabledPowerupColors = enabledPowerupColors;
    level.overrideChargeAmount = overrideChargeAmount;
    level.Loaded();
    contentHash = level.contentHash;
    block.tiles = std::move(level.tiles);

    const auto row = [&](std::size_t begin, int length) {
        return std::span(block.tiles).subspan(begin, static_cast<std::size_t>(length));
    };
    const auto isEmpty = [](const TileInfo& tile) { return tile.piece.id.IsEmpty(); };
    constexpr int shortRow = NumTilesX - 1;
    if (std::ssize(block.tiles) > EndlessLevelBlock::maxRows / 2 * (NumTilesX + shortRow))
        Fail(":{}: a block has {} rows at most", block.rows.line, EndlessLevelBlock::maxRows);
    if (std::ranges::any_of(row(0, NumTilesX), isEmpty))
        Fail(":{}: the first row of a block is full, for all below it hangs there", block.rows.line);
    if (std::ranges::all_of(row(block.tiles.size() - shortRow, shortRow), isEmpty))
        Fail(":{}: something has to lie in a block's last row, of an even number", block.rows.line);
}

std::vector<PuzzleLevel::TileInfo> EndlessLevel::DrawBlocks() const {
    const auto draw = [](std::size_t count) {
        return static_cast<std::size_t>(GlobalRandom::Range(0, static_cast<int>(count)));
    };
    const std::size_t easy = endlessLevelBlocksEasy.size(), first = draw(easy),
                      second = (first + 1 + draw(easy - 1)) % easy;
    std::vector<TileInfo> drawn;
    for (const EndlessLevelBlock* block : {&endlessLevelBlocksHard[draw(endlessLevelBlocksHard.size())],
                                           &endlessLevelBlocksMedium[draw(endlessLevelBlocksMedium.size())],
                                           &endlessLevelBlocksEasy[first], &endlessLevelBlocksEasy[second]})
        drawn.insert(drawn.end(), block->tiles.begin(), block->tiles.end());
    return drawn;
}
