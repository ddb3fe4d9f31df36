/*
 * Checks the planner of maps from outside: a test writes a map, island drawings and a level
 * database as real files, has them planned, and compares the islands, dots and errors that come
 * back. The fixture is built anew for each test and writes the map and its three drawings, while
 * the database comes later, from Plan or from the test itself. A test that needs another map or
 * drawing overwrites the file before it plans. The folder is shared, so the constructor's fresh
 * files undo what an earlier test changed.
 */
#include "map/MapPlan.h"

#include <fstream>

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

namespace fs = std::filesystem;

// A map of small islands with two places each, for as many levels as asked for.
struct MapPlanTest : testing::Test {
    MapPlanTest() {
        Write("Map/Main.xml", R"(<map levels="Levels"><light name="Noon" water="#fff #fff #fff"/>
            <world light="Noon"><island design="First" once="true"/><island design="Small"/></world></map>)");
        for (const char* name : {"First", "Small", "Gate"})
            Write(fmt::format("Map/Islands/{}.svg", name),
                  R"(<svg viewBox="0 0 640 400"><polyline id="way" points="200,300 400,100"/><rect/></svg>)");
    }
    void Write(const fs::path& file, std::string_view text) const {
        fs::create_directories((folder / file).parent_path());
        std::ofstream(folder / file) << text;
    }
    // Levels are points, gates are bars.
    MapPlan Plan(std::string_view entries) const {
        std::string text = "<MainLevelDatabase>";
        for (const char entry : entries)
            text += fmt::format("<level asset=\"{}/x\"/>", entry == '|' ? "Gates" : "Levels");
        Write("Resources/Levels.xml", text + "</MainLevelDatabase>");
        return PlanMap(folder, folder / "Map/Main.xml");
    }

    // Initialised before the constructor's body runs, though it stands last, so Write can use it
    // there.
    const fs::path folder = testing::TempDir();
};

}  // namespace

TEST_F(MapPlanTest, LevelsFillTheIslandsAndGatesEndThem) {
    // Each drawing has two stops. In the last case the first gate ends First after one level, the
    // next gate ends a Small, and the three levels left need two more islands, as 2 + 1. First
    // comes once, so Small repeats after it.
    struct {
        const char* entries;
        std::vector<std::string> islands;
    } const cases[]{{".", {"First"}},
                    {"...", {"First", "Small"}},
                    {".....", {"First", "Small", "Small"}},
                    {"..|..", {"First", "Gate", "Small"}},
                    {".|.|...", {"First", "Gate", "Small", "Gate", "Small", "Small"}}};
    for (const auto& [entries, expected] : cases) {
        const MapPlan plan = Plan(entries);
        std::vector<std::string> islands;
        for (const PlacedIsland& island : plan.islands) islands.push_back(island.design->name);
        EXPECT_EQ(islands, expected) << entries;
        // Ends the test if the numbers differ, as the loop below uses the dots' index on entries.
        ASSERT_EQ(plan.dots.size(), std::string_view(entries).size());
        for (std::size_t i = 0; i < plan.dots.size(); ++i) {
            EXPECT_EQ(plan.dots[i].templateName, entries[i] == '|' ? "GateDot" : "LevelDot");
            if (i > 0) EXPECT_GT(plan.dots[i].place.y, plan.dots[i - 1].place.y) << "the way leads up";
        }
        EXPECT_GT(plan.height, plan.dots.back().place.y);
    }
}

TEST_F(MapPlanTest, EachWorldOfTheLevelsHasIslandsOfItsOwn) {
    Write("Map/Main.xml", R"(<map levels="Levels"><light name="Noon" water="#fff #fff #fff"/>
        <world name="Sea" light="Noon"><island design="First" once="true"/><island design="Small"/></world>
        <world name="Hills" light="Noon"><instead of="oak" is="vines"/><island design="Small" mirror="true"/></world></map>)");
    Write("Resources/Levels.xml", R"(<MainLevelDatabase><level asset="Levels/x" world="Sea"/><level asset="Levels/x"/>
        <level asset="Levels/x" world="Hills"/><level asset="Gates/x"/><level asset="Levels/x"/>
        <level asset="Levels/x" world="Sea"/></MainLevelDatabase>)");
    std::vector<std::string> islands;
    for (const PlacedIsland& island : PlanMap(folder, folder / "Map/Main.xml").islands)
        islands.push_back(island.world->name + "/" + island.design->name);
    // A level that names no world stays in that of the level before it, and so does the gate. Back
    // in Sea, First has had its one turn, so Small follows.
    EXPECT_EQ(islands,
              (std::vector<std::string>{"Sea/First", "Hills/Small", "Hills/Gate", "Hills/Small", "Sea/Small"}));
    Write("Resources/Levels.xml", R"(<MainLevelDatabase><level asset="Levels/x" world="Moon"/></MainLevelDatabase>)");
    EXPECT_THROW(PlanMap(folder, folder / "Map/Main.xml"), std::runtime_error) << "nobody drew it";
}

TEST_F(MapPlanTest, TheGroundIsDrawnFromACoast) {
    const std::string island = R"(<svg viewBox="0 0 640 400"><polyline id="way" points="200,300 400,100"/>
        <polygon id="coast" points="{}"/><g id="standing"/></svg>)";
    for (const char* corners :
         {"50,200 300,20 600,200 300,380", "300,380 600,200 300,20 50,200"}) {  // the corners may go round either way
        Write("Map/Islands/First.svg", fmt::format(fmt::runtime(island), corners));
        // Copied, because the plan is gone at the end of this statement.
        const std::string ground = Plan(".").designs.at("First").ground;
        EXPECT_NE(ground.find("url(#meadow)"), std::string::npos);
        EXPECT_NE(ground.find("#7A4A2C"), std::string::npos) << "there is a wall";
        EXPECT_EQ(ground.find("nan"), std::string::npos);
    }
    // Two corners enclose no ground.
    Write("Map/Islands/First.svg", fmt::format(fmt::runtime(island), "50,200 300,20"));
    EXPECT_THROW(Plan("."), std::runtime_error);
}

TEST_F(MapPlanTest, SaysWhatIsWrong) {
    EXPECT_THROW(Plan("|."), std::runtime_error);
    // First holds two levels, so the third one needs Small, whose way is missing now.
    Write("Map/Islands/Small.svg", R"(<svg viewBox="0 0 640 400"><rect/></svg>)");
    EXPECT_THROW(Plan("..."), std::runtime_error);
}
