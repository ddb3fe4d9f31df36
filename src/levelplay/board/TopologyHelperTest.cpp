#include "levelplay/board/TopologyHelper.h"

#include "levelplay/session/LevelTest.h"

namespace {

using testing::ElementsAre;

class TopologyHelperTest : public LevelTest {
protected:
    static std::vector<int> Indices(const std::vector<Tile>& tiles) {
        std::vector<int> indices;
        for (const Tile tile : tiles) indices.push_back(tile.Index);
        return indices;
    }
    std::vector<int> Shape(const std::function<void(TopologyHelper&)>& add) {
        TopologyHelper shape;
        add(shape);
        return Indices(shape.GetTiles());
    }
    LevelRun run{MakeLevel("r . . . . . . . . . . .")};
    Tile At(int index) { return run.Board().GetTile(index); }
};

TEST_F(TopologyHelperTest, ShapesAreAddedFromTheirOriginOn) {
    const Tile middle = At(51);  // the sixth of row 4
    EXPECT_THAT(Shape([&](auto& shape) { shape.AddRay(At(9), BubbleTopology::Right, 0); }), ElementsAre(9, 10, 11));
    EXPECT_THAT(Shape([&](auto& shape) { shape.AddRow(middle, 2); }), ElementsAre(51, 50, 52));
    EXPECT_THAT(Shape([&](auto& shape) { shape.AddRow(middle, 3, 1); }), ElementsAre(51, 39, 62));
    EXPECT_EQ(Shape([&](auto& shape) { shape.AddRow(At(3), 3, 0); }).size(), 23u);  // above the first row there is none
    EXPECT_THAT(Shape([&](auto& shape) { shape.AddColumn(middle, 0); }), ElementsAre(51));
    EXPECT_THAT(Shape([&](auto& shape) { shape.AddColumn(middle, 2); }), ElementsAre(51, 39, 40, 28));
    EXPECT_THAT(Shape([&](auto& shape) { shape.AddColumn(At(46), 3, 1); }),
                ElementsAre(46, 35, 47, 36));  // at the left edge
    EXPECT_THAT(Shape([&](auto& shape) { shape.AddCircle(middle, 1); }), ElementsAre(51, 52, 40, 39, 50, 62, 63));
    EXPECT_EQ(Shape([&](auto& shape) { shape.AddCircle(middle, 2); }).size(), 19u);
}

TEST_F(TopologyHelperTest, ShapesKnowTheirEdges) {
    TopologyHelper shape;
    EXPECT_EQ(shape.GetLeftMostTile(0), Tile::Invalid);
    shape.AddCircle(At(51), 1);
    EXPECT_EQ(shape.GetLeftMostTile(0).Index, 50);
    EXPECT_EQ(shape.GetRightMostTile(0).Index, 52);
    EXPECT_EQ(shape.GetTopMostTile().GetCoord().y, 3);
    EXPECT_EQ(shape.GetBottomMostTile().GetCoord().y, 5);
    const auto rows = shape.GetRowTiles();
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_THAT(Indices(rows[1]), ElementsAre(40, 39));
    for (const auto& [tile, distance] : shape.GetDistanceTiles(At(51)))
        EXPECT_NEAR(distance, tile.Index == 51 ? 0 : 50, 0.001f);

    // Of several that lie equally far out, the one nearest to a height.
    TopologyHelper column;
    for (const int tile : {0, 23, 46}) column.AddTile(At(tile));
    EXPECT_EQ(column.GetLeftMostTile(At(23).LocalPosition().y).Index, 23);
}

}  // namespace
