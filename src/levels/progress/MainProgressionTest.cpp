#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/MainProgressionManager.h"
#include "levels/progress/PersistedLevelKeys.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

using State = MainProgressionManager::PersistableState;

struct Gates final : IGateManager {
    bool isThere = false;
    int keys = 0, updates = 0;
    bool PlayerOnGate() const override { return isThere; }
    int CurrentGateKeys() const override { return keys; }
    void UpdateGate() override { ++updates; }
};

// A map on which stars are given for 100, 200 and 300 points.
class MainProgressionTest : public testing::Test {
protected:
    MainProgressionTest() {
        MakeMap("LLGLLL", 6);
        Start();
    }

    void MakeMap(std::string_view entries, int maxLevel) {
        database = std::make_shared<MainLevelDatabase>();
        int levels = 0, gates = 0;
        for (const char entry : entries) {
            LevelStub& stub = database->levelStubs.emplace_back();
            stub.starThresholds = {100, 200, 300};
            if (entry == 'G') {
                stub.metaClassType = "GateMetaData";
                stub.metaDataAsJson = fmt::format(R"({{"gateIndex":{}}})", gates++);
            }
            stub.humanNumber = entry == 'G' ? levels : ++levels;
            if (entry == 'H') stub.difficulty = LevelDifficulty::Hard;
        }
        database->weekOneMaxAvailableHumanLevel = maxLevel;
        database->maxSupportedHumanLevel = 100;
        LevelDatabaseCollection::Instance().Add(database);
    }
    // The game, begun anew with what was stored.
    void Start() {
        progression.reset();
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        progression =
            std::make_unique<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>());
    }
    std::string Stored() const { return settings->GetPrivateSettings()["le"].Write(); }

    std::shared_ptr<MainLevelDatabase> database;
    std::shared_ptr<UserSettingsManager> settings;
    std::unique_ptr<MainProgressionManager> progression;
};

TEST_F(MainProgressionTest, OnlyTheBetterResultIsKept) {
    const LevelProxy first = database->GetLevel(0), second = first.NextLevel();
    for (const auto& [points, stars] : {std::pair{99, 0}, {100, 1}, {299, 2}, {300, 3}})
        EXPECT_EQ(first.NumberOfStarsFromPoints(points), stars);

    first.SaveSessionAccomplishment(0, true);
    EXPECT_FALSE(second.IsUnlocked());
    progression->SaveLevelAccomplishments(first, 300);
    progression->SaveLevelAccomplishments(first, 100);
    EXPECT_EQ(Stored(), R"({"hardStars":{},"levels":{"0_0":{"points":300,"stars":3}},"map":0})");
    Start();
    EXPECT_EQ(first.Points(), 300);
    EXPECT_EQ(first.Stars(), 3);
    EXPECT_TRUE(second.IsUnlocked());
    EXPECT_EQ(first, LevelProxy("Main", {5, 0}));
    first.SaveSessionAccomplishment(100, true);
    EXPECT_EQ(first.Stars(), 1);
}

TEST_F(MainProgressionTest, ResultsFromBeforeAreTakenOver) {
    VantrelPlayerPrefs::SetSignedString(
        "mainResults", R"({"0_0":{"stars":3,"points":900},"0_1":{"stars":1,"points":150},"0_2":null})");
    const LevelProxy first = database->GetLevel(0), second = database->GetLevel(1);
    progression->SaveLevelAccomplishments(second, 250);
    Start();
    for (int start = 0; start < 2; ++start, Start()) {
        EXPECT_EQ(first.Stars(), 3);
        EXPECT_EQ(first.Points(), 900);
        EXPECT_EQ(second.Points(), 250);
        EXPECT_EQ(progression->GetFarthestUnlockedLevelIndex(), 2);
        EXPECT_EQ(VantrelPlayerPrefs::GetSignedString("mainResults"), "");
    }
}

TEST_F(MainProgressionTest, OldKeysGainTheirNewOne) {
    auto& levels = settings->GetSettings<State>().levels;
    for (const auto& [key, points] :
         {std::pair{"2", 1337}, {"3", 120}, {"4", 130}, {"0_3", 200}, {"77", 1}, {"x", 2}}) {
        levels[key] = std::make_shared<LevelAccomplishment>();
        levels[key]->Points = points;
    }
    settings->SaveLocalSettings();
    Start();
    std::string keys;
    for (const auto& [key, result] : settings->GetSettings<State>().levels)
        keys += fmt::format("{}={} ", key, result->Points);
    EXPECT_EQ(keys, "0_2=120 0_3=200 2=1337 3=120 4=130 77=1 G_0=1337 x=2 ");
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 4);
    EXPECT_FALSE(PersistedLevelKeys::Convert(settings->GetSettings<State>()));
    EXPECT_EQ(PersistedLevelKeys::KeyOf({"Main", {2, 1}}), "G_0_1");  // not the second level's
}

// He signs in on a new device, and plays the first level before the next start.
TEST_F(MainProgressionTest, WhoComesFromAnOlderVersionFindsHisLevelsAtOnce) {
    State other;
    for (const char* key : {"0", "1"}) {
        other.levels[key] = std::make_shared<LevelAccomplishment>();
        other.levels[key]->Points = 300;
        other.levels[key]->Stars = 3;
    }
    settings->GetSettings<State>().MergeFromOther(other, nullptr);
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 1);
    progression->SaveLevelAccomplishments(database->GetLevel(0), 100);
    Start();
    EXPECT_EQ(database->GetLevel(0).Stars(), 3);
}

TEST_F(MainProgressionTest, ANewGateOnTheWayTakesNothing) {
    MakeMap("LLLL", 4);
    for (const int entry : {0, 1}) progression->SaveLevelAccomplishments(database->GetLevel(entry), 300);
    const Json stored = JsonTable{{"privateSettings", settings->GetPrivateSettings()},
                                  {"publicSettings", settings->GetPublicSettings()}};
    MakeMap("LGLLL", 4);  // while the game runs
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 2);
    settings->Restore(stored);  // from a device with the former map
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 2);
    MakeMap("LLLL", 4);
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 1);
    progression.reset();
    MakeMap("LGLLL", 4);
    Start();
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 2);
    EXPECT_EQ(database->GetLevel(2).Stars(), 3);
    EXPECT_EQ(progression->GetFarthestUnlockedLevelHumanNumber(), 3);
    EXPECT_EQ(progression->GetHumanNumberFromLevelIndex(3), 3);
}

TEST_F(MainProgressionTest, LevelsAreOpenUpToALimitThatDoesNotCountGates) {
    for (const auto& [limit, last] : {std::pair{0, -1}, {1, 0}, {2, 1}, {3, 3}, {99, 3}}) {
        MakeMap("LLGL", limit);
        EXPECT_EQ(progression->MaxAvailableLevel(), last) << limit;
    }

    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), -1);
    EXPECT_EQ(progression->GetFarthestCompletedLevelHumanNumber(), 0);
    EXPECT_EQ(progression->GetFarthestUnlockedLevelIndex(), 0);
    MakeMap("LLGLLLLL", 5);
    for (const int entry : {0, 1, 5}) database->GetLevel(entry).SaveSessionAccomplishment(200);
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 5);  // whatever lies between
    EXPECT_EQ(progression->GetFarthestUnlockedLevelIndex(), 5);   // the next isn't open yet
    EXPECT_EQ(settings->GetSettings<MainProgressionManager::PublicState>().latestUnlockedIndex, 5);
    database->weekOneMaxAvailableHumanLevel = 6;
    EXPECT_EQ(progression->GetFarthestUnlockedLevelIndex(), 6);
    EXPECT_EQ(progression->GetFarthestUnlockedLevelHumanNumber(), 6);
    database->weekOneMaxAvailableHumanLevel = 4;
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 4);
    EXPECT_EQ(progression->GetTotalEarnedStars(), 4);
}

TEST_F(MainProgressionTest, OnlyStarsAreLeftWhenAllLevelsAreWon) {
    MakeMap("LLGLL", 3);
    for (const auto& [entry, points] : {std::pair{0, 300}, {1, 200}, {2, 100}})
        progression->SaveLevelAccomplishments(database->GetLevel(entry), points);
    EXPECT_FALSE(progression->AreAllWon());
    EXPECT_EQ(progression->GetFarthestLevelWithoutAllStars(), 3);
    progression->SaveLevelAccomplishments(database->GetLevel(3), 300);
    EXPECT_TRUE(progression->AreAllWon());
    EXPECT_EQ(progression->GetFarthestLevelWithoutAllStars(), 1);
    progression->SaveLevelAccomplishments(database->GetLevel(1), 300);
    EXPECT_EQ(progression->GetFarthestLevelWithoutAllStars(), -1);
    database->weekOneMaxAvailableHumanLevel = 4;
    EXPECT_FALSE(progression->AreAllWon());
}

TEST_F(MainProgressionTest, GatesCountAsTenthsOnTheWay) {
    const auto gates = std::make_shared<Gates>();
    progression->SetGateManager(gates);
    for (const int entry : {0, 1}) progression->SaveLevelAccomplishments(database->GetLevel(entry), 100);
    EXPECT_EQ(gates->updates, 2);
    EXPECT_EQ(progression->GetFarthestUnlockedLevelIndex(), 2);
    gates->isThere = true;
    gates->keys = 1;
    EXPECT_EQ(progression->GetUserProgressValues().highest, 2);
    EXPECT_NEAR(progression->GetUserProgressValues().withGates, 2.2, 1e-9);
    EXPECT_NEAR(database->GetLevelProgress({"Main", {2, 0}}), 2.2, 1e-9);
    EXPECT_NEAR(database->GetLevelProgress({"Main", {3}}), 3, 1e-9);
}

TEST_F(MainProgressionTest, TwoDevicesKeepTheBestOfBoth) {
    MakeMap("LHL", 3);
    const LevelProxy hard = database->GetLevel(1);
    for (const auto& [points, stars] : {std::pair{200, 2}, {300, 3}, {100, 3}}) {
        progression->SaveLevelAccomplishments(hard, points);
        EXPECT_EQ(progression->GetHardStars(hard), stars);
    }
    State other;
    other.levels = {{"0_1", std::make_shared<LevelAccomplishment>()}, {"0_2", std::make_shared<LevelAccomplishment>()}};
    other.levels["0_1"]->Points = 500;
    other.levels["0_1"]->Stars = 1;
    other.levels["0_2"]->Points = 100;
    other.hardStars = {{"0_1", 2}, {"0_2", 1}};
    auto& state = settings->GetSettings<State>();
    state.MergeFromOther(other, nullptr);
    EXPECT_EQ(hard.Points(), 500);
    EXPECT_EQ(hard.Stars(), 3);
    EXPECT_EQ(state.farthestCompletedLevelId, 2);
    EXPECT_EQ(*state.hardStars, (std::map<std::string, int>{{"0_1", 3}, {"0_2", 1}}));
}

}  // namespace
