#include "levels/LevelDatabaseCollection.h"

#include <unistd.h>

#include <fstream>

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "levels/LevelAsset.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"

namespace {

TEST(LevelDatabaseTest, GatesStandBetweenTheLevels) {
    MainLevelDatabase database;
    for (int gates = 0; const char entry : std::string("LLGLLLGL")) {
        LevelStub& stub = database.levelStubs.emplace_back();
        if (entry != 'G') continue;
        stub.metaClassType = "GateMetaData";
        stub.metaDataAsJson = fmt::format(R"({{"gateIndex":{},"levelCount":3}})", gates++);
    }
    EXPECT_EQ(database.GetGateIndex(2), 0);
    EXPECT_EQ(database.GetGateIndex(6), 1);
    for (const int entry : {-1, 0, 8}) EXPECT_EQ(database.GetGateIndex(entry), -1) << entry;
    EXPECT_EQ(database.GetGateStubFromIndex(1), &database.levelStubs[6]);
    EXPECT_EQ(database.GetGateStubFromIndex(2), nullptr);

    std::vector<int> dots, levels;
    for (int level = 0; level < 6; ++level) dots.push_back(database.NonGateIndexToDotIndex(level));
    for (int dot = 0; dot < 8; ++dot) levels.push_back(database.DotIndexToNonGateIndex(dot));
    EXPECT_EQ(dots, (std::vector{0, 1, 3, 4, 5, 7}));
    EXPECT_EQ(levels, (std::vector{0, 1, 1, 2, 3, 4, 4, 5}));
}

// A bad entry is left out, and the other entries keep their numbers.
TEST(LevelDatabaseTest, ADatabaseSurvivesBadEntries) {
    AddPieceKind({"GoalPiece", true, 0});
    AddPieceKind({"NormalPiece", true, 0});
    const std::filesystem::path folder = testing::TempDir();
    const auto write = [&](const std::string& name, const std::string& text) {
        std::ofstream(folder / (name + ".xml")) << text;
    };
    const std::string level = R"(<LevelAsset moves="{}" starThresholds="1 2 3"><rows>r . . . . . . . . . . .</rows>
        <spawnInfos id="NormalPiece:Red"/></LevelAsset>)";
    write("Good", fmt::format(fmt::runtime(level), 5));
    write("Bad", fmt::format(fmt::runtime(level), 0));
    write("Cut", level.substr(0, 60));
    write("CutGate", R"(<GateAsset><level asset="Go)");
    write("Gate", R"(<GateAsset><level asset="Good"/><level asset="Gate"/><level asset="Good"/></GateAsset>)");
    std::string entries;
    for (const char* entry : {"Good", "Bad", "Good", "Cut", "Missing", "CutGate", "Gate", "Good"})
        entries += fmt::format("<level asset=\"{}\"/>", entry);
    write("Main", "<MainLevelDatabase>" + entries + "</MainLevelDatabase>");
    Resources::SetFolders({folder});
    const Log::Capture log;
    const auto database = Resources::Load<LevelDatabase>("Main");

    ASSERT_TRUE(database);
    std::vector<int> numbers;
    for (const LevelStub& stub : database->levelStubs) numbers.push_back(stub.humanNumber);
    EXPECT_EQ(numbers, (std::vector{1, 3, 5, 6}));
    EXPECT_EQ(database->GetGateIndex(2), 1);
    EXPECT_EQ(dynamic_cast<const GateMetaData&>(*database->levelStubs[2].MetaData()).levelCount, 2);
    const std::string complaints = log.Text();
    EXPECT_EQ(std::ranges::count(complaints, '\n'), 5) << complaints;
}

TEST(LevelDatabaseTest, AWorldGoesOnUntilAnotherIsNamed) {
    const auto database = std::make_shared<MainLevelDatabase>();
    const auto add = [](std::vector<LevelStub>& stubs, std::shared_ptr<LevelCollectionEntry> entry, std::string world) {
        stubs.emplace_back(std::move(entry)).world = std::move(world);
    };
    const auto gate = std::make_shared<GateAsset>();
    add(gate->levelStubs, std::make_shared<LevelAsset>(), "");
    add(gate->levelStubs, std::make_shared<LevelAsset>(), "Cave");
    gate->Loaded();
    add(database->levelStubs, std::make_shared<LevelAsset>(), "Harbour");
    add(database->levelStubs, std::make_shared<LevelAsset>(), "");
    add(database->levelStubs, gate, "Lagoon");
    add(database->levelStubs, std::make_shared<LevelAsset>(), "");
    database->Loaded();
    LevelDatabaseCollection::Instance().Add(database);
    std::string worlds;
    for (const std::vector<int>& path : std::vector<std::vector<int>>{{0}, {1}, {2, 0}, {2, 1}, {3}, {4}})
        worlds += LevelProxy("Main", path).World() + ' ';
    EXPECT_EQ(worlds, "Harbour Harbour Lagoon Cave Lagoon  ");
}

TEST(LevelDatabaseTest, ALevelMayHaveAGoalOfItsOwnAndAllAreOpenWithoutALimit) {
    L::SetRuntime(std::make_shared<LocalizationRuntime>());
    const auto database = std::make_shared<MainLevelDatabase>();
    const auto level = std::make_shared<LevelAsset>();
    level->goal = "Tea for {0} cats!";
    level->tiles.resize(4);
    for (const int tile : {0, 1, 3}) level->tiles[static_cast<std::size_t>(tile)].piece.id.typeName = "GoalPiece";
    database->levelStubs.emplace_back(std::make_shared<LevelAsset>());
    database->levelStubs.emplace_back(level);
    database->Loaded();
    LevelDatabaseCollection::Instance().Add(database);
    EXPECT_EQ(LevelProxy("Main", {0}).Goal("Save the cats!"), "Save the cats!");
    EXPECT_EQ(LevelProxy("Main", {1}).Goal("Save the cats!"), "Tea for 3 cats!");
    EXPECT_EQ(LevelProxy::Invalid.Goal("Save the cats!"), "Save the cats!");
    EXPECT_EQ(database->weekOneMaxAvailableHumanLevel, 2);
    database->weekOneMaxAvailableHumanLevel = 0;
    database->maxSupportedHumanLevel = 1;
    database->Loaded();
    EXPECT_EQ(database->weekOneMaxAvailableHumanLevel, 1) << "no week opens more than there may be";
}

// A database that was downloaded comes into use when a map is shown, and goes with its bundle.
TEST(LevelDatabaseTest, NewerDatabasesReplaceThoseBuiltIn) {
    using State = IManagedAssetBundle::State;
    struct Bundle final : IManagedAssetBundle {
        State state = State::AwaitingConsumption;
        AssetBundleInfo info{"LevelDatabase-android-1-2-345-x.assetbundle", "there", {}, {}};
        std::function<void()> consumed;
        State CurrentState() const override { return state; }
        const AssetBundleInfo& Info() const override { return info; }
        void ConsumeChanges() override {
            state = State::Consumed;
            consumed();
        }
        std::optional<std::string> Read(std::string_view) const override { return {}; }
        void UnloadBundle() override { state = State::Unloaded; }
    };
    struct Bundles final : IManagedAssetBundleManager {
        std::shared_ptr<Bundle> bundle = std::make_shared<Bundle>();
        StateChanged stateChanged;
        int registered = 0;
        std::shared_ptr<IManagedAssetBundle> RegisterManagedAssetBundleHandler(std::string,
                                                                               StateChanged handler) override {
            ++registered;
            stateChanged = std::move(handler);
            return bundle;
        }
    };

    AddPieceKind({"GoalPiece", true, 0});
    AddPieceKind({"NormalPiece", true, 0});
    const std::filesystem::path folder = testing::TempDir();
    for (const auto& [place, levels] : {std::pair{"built", 1}, {"bundle", 2}}) {
        std::filesystem::create_directories(folder / place / "LevelDatabases");
        std::ofstream(folder / place / "Level.xml") << fmt::format(
            R"(<LevelAsset moves="{}" starThresholds="1 2 3"><rows>r . . . . . . . . . . .</rows><spawnInfos id="NormalPiece:Red"/></LevelAsset>)",
            levels);
        std::string entries;
        for (int i = 0; i < levels; ++i) entries += R"(<level asset="Level"/>)";
        std::ofstream(folder / place / "LevelDatabases/Main.xml")
            << "<MainLevelDatabase>" << entries << "</MainLevelDatabase>";
    }
    Resources::SetFolders({folder / "built"});
    LevelDatabaseCollection databases;
    const auto bundles = std::make_shared<Bundles>();
    bundles->bundle->consumed = [&] { Resources::SetFolders({folder / "bundle", folder / "built"}); };
    const auto analytics = std::make_shared<AnalyticsMemory>();
    databases.SetBundles(bundles, analytics);
    databases.RegisterLevelDatabaseListener("Main");
    databases.RegisterLevelDatabaseListener("Main");
    EXPECT_EQ(bundles->registered, 1);
    const auto first = databases.GetLevelDatabase("Main");
    EXPECT_EQ(first->NumberOfAvailableLevels(), 1);

    databases.UpdateLevelDatabasesIfAvailable();
    const auto newer = databases.GetLevelDatabase("Main");
    EXPECT_EQ(newer->NumberOfAvailableLevels(), 2);
    EXPECT_EQ(newer->DatabaseRevision(), 345);
    EXPECT_NE(newer->GetContentHash(), first->GetContentHash());
    EXPECT_EQ(std::dynamic_pointer_cast<LevelAsset>(newer->levelStubs[0].Load())->moves, 2);

    Resources::SetFolders({folder / "built"});
    bundles->stateChanged(*bundles->bundle, State::Unloaded);
    EXPECT_EQ(databases.GetLevelDatabase("Main")->NumberOfAvailableLevels(), 1);

    // A database that can't be read or has no levels is dropped and reported.
    EXPECT_TRUE(analytics->events.empty());
    const Log::Capture log;
    std::ofstream(folder / "bundle/LevelDatabases/Main.xml") << "<MainLevelDatabase><level asset=";
    bundles->bundle->state = State::AwaitingConsumption;
    databases.UpdateLevelDatabasesIfAvailable();
    EXPECT_EQ(bundles->bundle->state, State::Unloaded);
    ASSERT_EQ(analytics->events.size(), 1);
    EXPECT_EQ(analytics->events[0].parameters["data0"].ToText(), "Mainleveldatabase");
    EXPECT_EQ(databases.GetLevelDatabase("Main")->NumberOfAvailableLevels(), 1);
    newer->SetSource({"LevelDatabase-android-77.assetbundle", ""});
    EXPECT_EQ(newer->DatabaseRevision(), -1);
}

}  // namespace
