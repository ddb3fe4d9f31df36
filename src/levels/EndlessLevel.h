#pragma once

#include <vector>

#include "levels/LevelAsset.h"

// A level without an end. It has no rows of its own, but blocks of them, which come on top of each other for ever.
class EndlessLevel final : public LevelAsset {
public:
    // An even number of rows. Whatever lies below a block hangs on its last row, and it on the first of the next one.
    struct EndlessLevelBlock {
        static constexpr int maxRows = 24;
        static void Describe(auto& type) { type.Field("rows", &EndlessLevelBlock::rows); }
        TextBlock rows;
        std::vector<TileInfo> tiles;
    };
    static void Describe(Description<EndlessLevel>& type);

    std::string LevelType() const override { return "EndlessLevel"; }
    void Loaded() override;  // fills `tiles` with those of all blocks, for code that asks which pieces can come

    // Draws the next blocks at random: a hard one at the top, a medium one below it, and at the bottom two different
    // easy ones, which come down first.
    std::vector<TileInfo> DrawBlocks() const;

    std::vector<EndlessLevelBlock> endlessLevelBlocksEasy, endlessLevelBlocksMedium, endlessLevelBlocksHard;

private:
    void Load(EndlessLevelBlock& block);
};
