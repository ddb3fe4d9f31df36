#include "levels/LevelAsset.h"

#include <fstream>

#include <gmock/gmock.h>

#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "levels/BubbleTopology.h"

using testing::HasSubstr;

namespace {

const std::string rules = R"(
  <spawnInfos id="NormalPiece:Red"/><spawnInfos id="NormalPiece:Blue" chance="2"/>
</LevelAsset>)";
const std::string start = "<LevelAsset moves=\"6\" starThresholds=\"1000 2000 3000\">\n";

class LevelAssetTest : public testing::Test {
protected:
    LevelAssetTest() {
        for (const char* kind : {"NormalPiece", "GoalPiece", "PlusPiece", "FillPowerPiece"})
            AddPieceKind({kind, true, 0});
        for (const char* kind : {"CloudPiece", "DeathPiece", "RainbowPiece"}) AddPieceKind({kind, false, 0});
        AddPieceKind({"LockPiece", false, 1});
        AddPieceKind({"InkPiece", false, 2});
    }

    std::shared_ptr<LevelAsset> Read(const std::string& text) {
        std::ofstream(folder / "Level.xml") << text;
        Resources::SetFolders({folder});
        const Log::Capture capture;
        auto level = Resources::Load<LevelAsset>("Level");
        complaint = capture.Text();
        return level;
    }

    const std::filesystem::path folder = testing::TempDir();
    std::string complaint;
};

TEST_F(LevelAssetTest, RowsOfLettersBecomeTiles) {
    const auto level = Read(start + R"(
  <rows>
    R b . . . . . . . . . 0
     . L . . . . . . . . .
  </rows>)" + rules);
    ASSERT_FALSE(level);
    EXPECT_THAT(complaint, HasSubstr("Level.xml:5: nothing says what 'L' stands for"));

    const auto whole = Read(start + R"(
  <rows>
    R b . . . . . . . . . 0
     . L . . . . . . . . .
    . L . . . . . . . . . .
  </rows>
  <legend letter="L" piece="NormalPiece:Blue" attachments="LockPiece@60 InkPiece"/>)" +
                            rules);
    ASSERT_TRUE(whole) << complaint;
    EXPECT_EQ(complaint, "");
    EXPECT_EQ(whole->tiles.size(), 46u);  // rows count in pairs
    EXPECT_EQ(whole->tiles[1].piece.id.ToString(), "GoalPiece:Blue");
    EXPECT_EQ(whole->tiles[11].piece.id.ToString(), "NormalPiece:?0");
    ASSERT_EQ(whole->tiles[13].attachments.size(), 2u);
    EXPECT_EQ(whole->tiles[13].attachments[0].direction, 60);
    PuzzleLevel::TileElementInfo element;
    for (const auto& [text, direction] : {std::pair{"LockPiece@360", 0}, {"LockPiece@-60", 300}}) {
        EXPECT_TRUE(ValueTypeFor<PuzzleLevel::TileElementInfo>().ParseText(element, text));
        EXPECT_EQ(element.direction, direction) << text;
    }

    // Rows that are written can be read again, and give the same tiles. A piece without a letter gets one.
    auto tiles = whole->tiles;
    tiles[3].piece.id = PieceId::FromString("PlusPiece:Red");
    std::vector<LevelAsset::Letter> letters = whole->legend;
    const std::string text = whole->WriteRows(tiles, letters);
    LevelAsset again;
    again.rows.text = text;
    again.legend = letters;
    again.moves = 1;
    again.starThresholds = {1, 2, 3};
    again.spawnInfos = whole->spawnInfos;
    again.Loaded();
    EXPECT_EQ(again.tiles, tiles);
}

TEST_F(LevelAssetTest, ImpossibleLevelsAreRefusedWithTheirPlace) {
    struct Case {
        std::string rows, more, reason;
    };
    const std::string goal = "r . . . . . . . . . . .\n", emptyOdd = " . . . . . . . . . . .\n";
    for (const Case& wrong : std::vector<Case>{
             {"R . . . . . . . . . . .", rules, "nobody to save"},
             {"r . . . . . . . . . . . .", rules, ":3: this row has 13 tiles, and not 12"},
             {goal + emptyOdd + ". . R . . . . . . . . .", rules, ":5: tile 3: this piece hangs on nothing"},
             {"r 4 . . . . . . . . . .", rules, ":3: tile 2: colour group 4"},
             {"r L . . . . . . . . . .", "<legend letter='L' piece='LockPiece'/>" + rules, "does not stand by itself"},
             {"r L . . . . . . . . . .", "<legend letter='L' piece='NormalPiece:Pink'/>" + rules, "no such colour"},
             {"r L . . . . . . . . . .", "<legend letter='L' piece='Piece; rm:Red'/>" + rules, "there is no piece"},
             {goal, "</LevelAsset>", "no balls to draw"},
             {goal, "<enabledPowerupColors value='Purple'/>" + rules, "no cat has the colour"},
             {goal, "<firstPieces value='Foo:?0'/>" + rules, "'Foo:Red' is no ball"},
             {goal, "<firstPieces value='RainbowPiece:Red'/>" + rules, "'RainbowPiece:Red' is no ball"},
             {goal, "<hardLevelParameters moves='30000000'/>" + rules, "1 to 999 moves"},
             {goal, "<overrideChargeAmount value='-1'/>" + rules, "a cat can't need -1 bubbles"},
             {goal, "<spawnInfos id='NormalPiece:Red' chance='0'/></LevelAsset>", "needs a chance"},
             {goal, "<tutorialSteps pointAtTile='99999'/>" + rules, "a lesson speaks of tile 99999"},
             {goal, "<tutorialSteps activeTiles='-4'/>" + rules, "a lesson speaks of tile -4"},
             {"r F . . . . . . . . . .",
              "<legend letter='F' piece='FillPowerPiece:?'/><enabledPowerupColors value='Red'/>"
              "<hardLevelParameters moves='9'/>" +
                  rules,
              "none can be filled"},
             {"r L . . . . . . . . . .", "<legend letter='L' piece='CloudPiece' attachments='LockPiece'/>" + rules,
              "a lock can't lie on 'CloudPiece'"},
             {"r . o o . . . . . . . .", rules, ":3: tile 3: this cloud holds nothing"},
         }) {
        EXPECT_FALSE(Read(start + "<rows>\n" + wrong.rows + "</rows>" + wrong.more)) << wrong.rows;
        EXPECT_THAT(complaint, HasSubstr(wrong.reason));
    }
    std::string tall;
    for (int row = 0; row < 200; ++row) tall += row % 2 ? emptyOdd : goal;
    EXPECT_FALSE(Read(start + "<rows>\n" + tall + "</rows>" + rules));
    EXPECT_THAT(complaint, HasSubstr("174 rows at most"));
}

TEST(BubbleTopologyTest, NumbersTilesRowByRow) {
    const auto grid = BubbleTopology::CreateFromTotal(12, 1999, 1);
    EXPECT_EQ(grid.NumY, 174);
    EXPECT_EQ(grid.Count(), 2001);
    EXPECT_EQ(static_cast<int>(grid.Positions().size()), 2001);
    for (int i = 0; i < grid.Count(); ++i) {
        ASSERT_EQ(grid.GetIndexFromCoord(grid.GetCoordFromIndex(i)), i);
        ASSERT_EQ(grid.GetTileFromPosition(grid.GetPositionFromTile(i)), i);
    }
    EXPECT_EQ(grid.GetCoordFromIndex(22), (Coord{10, 1}));
    EXPECT_EQ(grid.GetCoordFromIndex(23), (Coord{0, 2}));
}

TEST(BubbleTopologyTest, NeighboursStayOnTheGrid) {
    const auto grid = BubbleTopology::CreateFromTotal(12, 1999, 1);
    const auto neighbours = [&](int index) {
        const auto found = grid.AllValidNeighbours(index);
        return std::vector(found.begin(), found.end());
    };
    EXPECT_EQ(neighbours(0), (std::vector{1, 12}));
    EXPECT_EQ(neighbours(12), (std::vector{13, 1, 0, 23, 24}));
    EXPECT_EQ(neighbours(2000), (std::vector{1989, 1988, 1999}));
    EXPECT_EQ(grid.GetNeighbourIndex(11, BubbleTopology::Right), -1);
    EXPECT_EQ(grid.GetNeighbourIndex(22, BubbleTopology::Right), -1);
    for (int i = 0; i < 100; ++i) {
        for (const Direction direction : grid.AllDirections()) {
            const int neighbour = grid.GetNeighbourIndex(i, direction);
            if (neighbour >= 0) ASSERT_EQ(grid.GetNeighbourIndex(neighbour, direction.Opposite()), i);
        }
    }
    for (const auto& [angle, direction] :
         {std::pair{-90.0f, 240}, {200.0f, 180}, {359.0f, 300}, {30.0f, 0}, {90.0f, 60}})
        EXPECT_EQ(grid.ApproximateFromAngle(angle).Value, direction) << angle;
}

}  // namespace
