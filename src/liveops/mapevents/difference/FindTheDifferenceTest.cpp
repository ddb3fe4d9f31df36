#include "engine/app/Screen.h"
#include "engine/assets/Resources.h"
#include "inventory/InventoryManager.h"
#include "liveops/EventFixture.h"
#include "liveops/TwoDevices.h"
#include "liveops/mapevents/difference/FindTheDifferenceGameView.h"

namespace {

// A player at level 10.
struct FindTheDifferenceTest : EventFixture {
    FindTheDifferenceTest() : EventFixture(R"({"FindTheDifferenceConfig": {"Enabled": true}})") {
        Open();
        progression->Developer_CompleteLevels(8, 3, false);
    }

    // The game was closed, and opened.
    void Open() {
        VantrelPlayerPrefs::Save();
        manager.reset();
        StartGame();
        manager = std::make_shared<FindTheDifferenceManager>(
            FindTheDifferenceManager::Services{features, progression, inventory, configuration, nullptr});
        Register({manager});
    }
    void PlanPuzzles(const std::string& puzzles, int level = 10, int coins = 50) {
        Plan({MakeEvent(
            "look", "find-the-difference", 2,
            fmt::format(R"({{"RequiredLevel": {}, "Rewards": [{{"Type": "Coin", "Amount": {}}}], "Puzzles": [{}]}})",
                        level, coins, puzzles))});
    }
    std::string Popups() { return Ask(MakeFindTheDifferencePopups(manager), "FindTheDifference"); }

    std::shared_ptr<FindTheDifferenceManager> manager;
};

constexpr const char* harbour = R"({"PuzzleID": "Harbour", "TimeLimitSeconds": 10})";

}  // namespace

TEST_F(FindTheDifferenceTest, ComesOnlyWhereItCanBePlayed) {
    for (const char* puzzles :
         {"", R"({"PuzzleID": "Nowhere", "TimeLimitSeconds": 10})", R"({"PuzzleID": "Harbour", "TimeLimitSeconds": 0})",
          R"({"PuzzleID": "../FindTheDifference/Harbour", "TimeLimitSeconds": 10})",
          R"({"PuzzleID": "Views/Tick", "TimeLimitSeconds": 10})"}) {
        PlanPuzzles(puzzles);
        EXPECT_EQ(Popups(), "") << puzzles;
    }
    PlanPuzzles(harbour, 11);
    EXPECT_EQ(Popups(), "") << "the player is at level 10";
    PlanPuzzles(harbour, 10, -5);
    EXPECT_EQ(Popups(), "");
    PlanPuzzles(harbour);
    EXPECT_EQ(Popups(), "StartPopup ");
    ASSERT_TRUE(manager->Start());
    EXPECT_FALSE(manager->Start()) << "another one had its turn";

    PlanPuzzles("");
    PlanPuzzles(harbour, 10, -5);
    PlanPuzzles(R"({"PuzzleID": "Harbor", "TimeLimitSeconds": 10})");
    EXPECT_TRUE(manager->IsShown());
    EXPECT_EQ(manager->GetInstanceMetaData()->Puzzles.size(), 1u) << "it runs, and goes on with what it has";
    EXPECT_EQ(manager->GetInstanceMetaData()->Rewards[0].Amount, 50);
}

TEST_F(FindTheDifferenceTest, ComesWhenItsPictureHasArrived) {
    PlanPuzzles(R"({"PuzzleID": "Fair", "TimeLimitSeconds": 10})");
    EXPECT_EQ(Popups(), "");
    const auto bundle = file.parent_path() / "Main";  // new levels, which arrive after the schedule
    Files::Write(bundle / "FindTheDifference/Fair.xml", *Files::Read("assets/Resources/FindTheDifference/Harbour.xml"));
    Resources::Mount(bundle);
    EXPECT_EQ(Popups(), "StartPopup ");
    Resources::Unmount(bundle);
}

TEST_F(FindTheDifferenceTest, ThePrizeWaitsUntilItIsGivenOnce) {
    PlanPuzzles(harbour);
    ASSERT_TRUE(manager->Start());
    manager->Complete("another");
    EXPECT_FALSE(manager->HasPrize());
    manager->Complete("look");
    Open();  // the game was closed before the prize
    LetEventsEnd();
    EXPECT_EQ(Popups(), "RewardPopup ") << "its time is over, and the prize waits";
    int saved = 0;
    const auto given = inventory->inventoryChanged.Subscribe([&](const ItemChangeInfo&) {
        ++saved;
        EXPECT_FALSE(manager->HasPrize()) << "who closes the game now finds it given";
    });
    EXPECT_TRUE(manager->ClaimRewards());
    EXPECT_FALSE(manager->ClaimRewards());
    EXPECT_EQ(saved, 1);
    EXPECT_EQ(inventory->Coins(), 50);
    EXPECT_EQ(manager->RunningId(), "");
    Open();
    EXPECT_EQ(inventory->Coins(), 50);
    EXPECT_EQ(Popups(), "");
}

TEST_F(FindTheDifferenceTest, TwoDevicesBringOnePrizeInWhateverOrderTheyEndIt) {
    const auto copy = [&] { return TwoDevices::Copy(*settings); };
    PlanPuzzles(harbour);
    ASSERT_TRUE(manager->Start());
    const UserSettingsDTO begun = copy();
    manager->Complete("look");
    const UserSettingsDTO waiting = copy();
    EXPECT_TRUE(manager->ClaimRewards());
    const UserSettingsDTO claimed = copy();
    settings->SetSettings(begun.privateSettings, begun.publicSettings);
    LetEventsEnd();
    manager->End();
    const UserSettingsDTO ended = copy();
    planned[0].Id = "next", planned[0].EndUnixTime = 9000;
    Plan(planned);
    ASSERT_TRUE(manager->Start());
    const UserSettingsDTO next = copy();
    for (const UserSettingsDTO* other : {&begun, &waiting, &claimed, &ended, &next}) {
        for (const bool isHere : {true, false}) {
            TwoDevices::Join(*settings, begun, isHere ? waiting : *other, isHere ? *other : waiting);
            manager->ClaimRewards();
            EXPECT_EQ(inventory->Coins(), 50);
            EXPECT_EQ(manager->RunningId(), other == &next ? "next" : "");
        }
    }
    TwoDevices::Join(*settings, begun, claimed, claimed);
    EXPECT_EQ(inventory->Coins(), 50);
    inventory->ForgetPresent("look");  // it was so long ago
    TwoDevices::Join(*settings, waiting, waiting, copy());
    EXPECT_EQ(inventory->Coins(), 50) << "he had it on the device that knew of it";
}

TEST_F(FindTheDifferenceTest, EndsUnseenWithoutAPrize) {
    PlanPuzzles(harbour);
    ASSERT_TRUE(manager->Start());
    const auto invitation = Fiber::Run(manager->Invite());
    Frames(60);
    LetEventsEnd();
    EXPECT_EQ(Close(1), "FindTheDifferenceStartView");
    EXPECT_EQ(Close(0), "MessageBoxView") << "he wants to play, and hears that it is over";
    EXPECT_FALSE(manager->IsShown());
    EXPECT_EQ(Popups(), "");
    EXPECT_EQ(manager->RunningId(), "");
}

TEST_F(FindTheDifferenceTest, EachPlayerHasOneOfHisOwn) {
    const auto configure = [this](std::string_view puzzles) {
        configuration->Set(
            Json::Parse(fmt::format(R"({{"FindTheDifferenceConfig": {{"Enabled": true, "MaxPlayTimeDuration": 600,
                        "LocalGameConfig": {{"RequiredLevel": 10, "Puzzles": [{}]}}}}}})",
                                    puzzles)));
    };
    configure(harbour);
    EXPECT_EQ(Popups(), "StartPopup ");
    ASSERT_TRUE(manager->Start());
    EXPECT_EQ(manager->GetInstanceMetaData()->Puzzles.size(), 1u);
    configure(R"({"PuzzleID": "Harbor", "TimeLimitSeconds": 10})");
    EXPECT_FALSE(manager->IsShown()) << "its button would open nothing";
    configure(std::string(harbour) + R"(], "Rewards": [{"Type": "Coin", "Amount": -5})");
    EXPECT_TRUE(manager->IsShown()) << "it can be played";

    // While he plays, he gets the settings of another device, on which his own had begun later.
    const std::string played = manager->RunningId();
    auto& state = settings->GetSettings<FeatureManagerPersistableState>();
    auto there =
        *JsonSerializer::HashtableToObject<FeatureManagerPersistableState>(JsonSerializer::ObjectToHashtable(state));
    FeatureData& other = there.FeatureTypeDatas.at("find-the-difference")
                             .ActivatedFeatureInstanceDatas.at(0)
                             ->Activation.ActivatedFeatureData;
    other.Id = "local-1007", other.EndUnixTime += 7;
    state.MergeFromOther(there, nullptr);
    const UserSettingsDTO runs = TwoDevices::Copy(*settings);
    manager->Complete(played);
    EXPECT_TRUE(manager->HasPrize());
    manager->ClaimRewards();
    const UserSettingsDTO had = TwoDevices::Copy(*settings);
    EXPECT_EQ(Popups(), "");

    // A third device had begun it by itself, too.
    settings->SetSettings(runs.privateSettings, runs.publicSettings);
    manager->GetActivatedFeature()->Activation.ActivatedFeatureData.Id = "local-1009";
    const auto invitation = Fiber::Run(manager->Invite());
    Frames(60);
    TwoDevices::Join(*settings, runs, TwoDevices::Copy(*settings), had);
    EXPECT_FALSE(manager->IsShown()) << "there is no second prize";
    EXPECT_EQ(Close(1), "FindTheDifferenceStartView");
    EXPECT_TRUE(invitation->IsTerminated()) << "it says that the time is up, which isn't true";
    EXPECT_EQ(Popups(), "");
}

// ---- Puzzles

struct PuzzleTest : FindTheDifferenceTest {
    static FindTheDifferencePuzzle& Make(const char* name) {
        return SceneObject::Clone(*FindTheDifferencePuzzle::FindTemplate(name)).Need<FindTheDifferencePuzzle>();
    }
};

TEST_F(PuzzleTest, DifferencesLieInThePictureAndDontTouch) {
    int puzzles = 0;
    for (const auto& entry : std::filesystem::directory_iterator("assets/Resources/FindTheDifference")) {
        if (entry.path().extension() != ".xml") continue;
        const std::string name = entry.path().stem().string();
        ASSERT_TRUE(FindTheDifferencePuzzle::FindTemplate(name)) << name;
        ++puzzles;
        auto& puzzle = Make(name.c_str());
        const vec2 half = GetElementSize(puzzle.Owner()) / 2.0f;
        const auto items = puzzle.Items();
        EXPECT_EQ(items.size(), 5u) << name;
        for (std::size_t i = 0; i < items.size(); ++i) {
            const auto& item = *items[i];
            const std::string what = name + "/" + item.Owner().Name();
            EXPECT_GE(item.Radius(), 28) << what << " is too small for a finger";
            EXPECT_TRUE(glm::all(glm::lessThanEqual(glm::abs(item.Middle()) + item.Radius(), half))) << what;
            EXPECT_TRUE(item.Get<UISprite>()->Sprite()) << what;
            for (std::size_t other = 0; other < i; ++other)
                EXPECT_GT(glm::distance(item.Middle(), items[other]->Middle()), item.Radius() + items[other]->Radius())
                    << what << " touches " << items[other]->Owner().Name();
        }
    }
    EXPECT_GE(puzzles, 8);
}

TEST_F(PuzzleTest, AMissBlocksItsPictureForAMoment) {
    auto& puzzle = Make("Harbour");
    const auto items = puzzle.Items();
    puzzle.Press({-280, 210});
    puzzle.Press(items[0]->Middle());
    EXPECT_FALSE(items[0]->IsFound());
    for (int frame = 0; frame < 3; ++frame) scene.Frame(0.2f);  // on a slow computer
    puzzle.Press(items[0]->Middle() + vec2(items[0]->Radius() - 1, 0));
    EXPECT_TRUE(items[0]->IsFound());
    puzzle.Press(items[0]->Middle());
    puzzle.Press(items[1]->Middle());
    EXPECT_TRUE(items[1]->IsFound()) << "a second tap on the same thing is no miss";
}

TEST_F(PuzzleTest, WideWindowsShowTheCopiesSideBySide) {
    const auto metaData = std::make_shared<FindTheDifferenceMetaData>();
    metaData->Puzzles = {{"Harbour", 10}};
    const auto view = views.ShowView<FindTheDifferenceGameView>(
        FindTheDifferenceGameView::FindTheDifferenceGameViewParams{metaData, 0});
    const auto apart = [&] {
        views.onScreenChanged.Raise();
        return vec2(view->Owner().Find("Room/Pictures/Lower")->Position() -
                    view->Owner().Find("Room/Pictures/Upper")->Position());
    };
    Screen::SetSize(720, 960, 160, 300);
    const vec2 wide = apart();
    Screen::SetSize(640, 960);
    const vec2 high = apart();
    EXPECT_GT(wide.x, 600);
    EXPECT_NEAR(wide.y, 0, 0.1f);
    EXPECT_NEAR(high.x, 0, 0.1f);
    EXPECT_LT(high.y, -400);
}

TEST_F(PuzzleTest, TheClockGivesASecondMoreAndTicksAreSeenInBothPictures) {
    using View = FindTheDifferenceGameView;
    const auto metaData = std::make_shared<FindTheDifferenceMetaData>();
    metaData->Puzzles = {{"Harbour", 10}, {"Beach", 10}};
    const auto lost = views.ShowView<View>(View::FindTheDifferenceGameViewParams{metaData, 1});
    Frames(32 * 10 + 16);
    EXPECT_EQ(lost->Result(), View::FindTheDifferenceGameResult::InProgress);
    Frames(32);
    EXPECT_EQ(lost->Result(), View::FindTheDifferenceGameResult::LoseGame);

    const auto won = views.ShowView<View>(View::FindTheDifferenceGameViewParams{metaData, 0});
    Frames(32);
    SceneObject& pictures = *won->Owner().Find("Room/Pictures");
    auto& upper = pictures.Find("Upper/Puzzle/Harbour")->Need<FindTheDifferencePuzzle>();
    SceneObject& lower = *pictures.Find("Lower/Puzzle/Harbour");
    for (FindTheDifferenceItem* item : upper.Items()) {
        EXPECT_EQ(won->Result(), View::FindTheDifferenceGameResult::InProgress);
        upper.Press(item->Middle());
        Frames(1);
        EXPECT_TRUE(lower.Find(item->Owner().Name())->Find("Tick"));
        EXPECT_TRUE(item->Owner().Find("Tick"));
    }
    EXPECT_EQ(won->Result(), View::FindTheDifferenceGameResult::WinGame);
}
