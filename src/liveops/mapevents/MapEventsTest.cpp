#include "base/Text.h"
#include "engine/assets/Resources.h"
#include "liveops/EventFixture.h"
#include "liveops/TwoDevices.h"
#include "liveops/mapevents/HardLevels.h"
#include "liveops/mapevents/LevelRush.h"
#include "liveops/mapevents/ReengagementReward.h"
#include "liveops/mapevents/levelrush/LevelRushMap.h"

namespace {

constexpr const char* configurationText = R"({"DifficultyConfig": {"ShowLevelDifficulty": true},
    "LevelRushConfig": {"Enabled": true, "MaxPlayTimeDuration": 600, "UseTriggerLevels": true,
        "TriggerLevels": [10, 12],
        "FeatureNotificationSettings": {"NotificationsEnabled": true, "NotificationTimes": [60]}, "Rewards": [
        {"LevelIndex": 1, "Items": [{"Type": "Coin", "Amount": 10}]},
        {"LevelIndex": 3, "Items": [{"Type": "Coin", "Amount": 20}]},
        {"LevelIndex": 30, "Items": [{"Type": "Coin", "Amount": 40}]}]},
    "ReengagementRewardsConfig": {"DaysAwayRequired": 3, "Items": [{"Type": "Coin", "Amount": 50}]}})";

// A map of thirty levels with a gate after the tenth.
struct MapEventsTest : EventFixture {
    explicit MapEventsTest(int won = 11) : EventFixture(configurationText, 30, 10) {
        StartGame();
        gates = std::make_shared<GateManager>(progression, configuration, settings, inventory, clock);
        Win(won);
        hardLevels = std::make_shared<HardLevels>(features, progression);
        rush = std::make_shared<LevelRush>(
            LevelRush::Services{features, progression, inventory, configuration, settings, account});
        Register({hardLevels, rush});
        comeback = std::make_shared<ReengagementRewardManager>(ReengagementRewardManager::Services{
            progression, inventory, gates, settings, configuration, nullptr, player, features, clock});
    }

    void HearTheTime() { features->ServerTimeUpdated(static_cast<std::int64_t>(clock->now.ToUnixSeconds())); }
    void Win(int levels) { progression->Developer_CompleteLevels(levels, 3, false); }
    void PlanStretches(const std::vector<std::pair<int, int>>& stretches, bool isTold = true) {
        std::vector<FeatureData> events;
        for (const auto& [from, to] : stretches)
            events.push_back(MakeEvent(
                fmt::format("{}-{}", from, to), "hard-levels", 3,
                fmt::format(
                    R"({{"LevelDatabaseContext": "main", "ShowInfoViews": {}, "LevelRange": {{"FromHumanNumber": {}, "ToHumanNumber": {}}}}})",
                    isTold, from, to)));
        Plan(std::move(events));
    }
    std::string Popups() {
        return Ask(MakeHardLevelsPopups(hardLevels, progression, configuration), "MainMapHardLevels");
    }
    std::string Hard() const {
        std::string numbers;
        for (int i = 0; i <= 30; ++i) {
            const LevelProxy level("Main", {i});
            if (i != 10 && hardLevels->IsLevelHard(level)) numbers += level.DisplayName() + " ";
        }
        return numbers;
    }

    std::shared_ptr<GateManager> gates;
    std::shared_ptr<HardLevels> hardLevels;
    std::shared_ptr<LevelRush> rush;
    std::shared_ptr<ReengagementRewardManager> comeback;
};
struct MapEventsAtGateTest : MapEventsTest {
    MapEventsAtGateTest() : MapEventsTest(9) {}
};

constexpr double day = 86400;

}  // namespace

// The player stands at level 12 when the stretches begin.
TEST_F(MapEventsTest, StretchesAreHardFromTheirBeginningToTheirEnd) {
    PlanStretches({{12, 14}, {20, 21}, {3, 5}, {15, 13}});
    EXPECT_EQ(Hard(), "");
    EXPECT_EQ(Popups(), "ReachedPopup ");
    EXPECT_EQ(Hard(), "12 13 14 20 21 ") << "what lies behind him stays as it is";
    hardLevels->MarkAsShown("12-14");
    EXPECT_EQ(Popups(), "ReminderPopup ");

    Win(16);  // the player went on from level to level, and past the end of the stretch
    EXPECT_EQ(Popups(), "CompletedPopup ");
    hardLevels->End("12-14");
    EXPECT_EQ(Hard(), "20 21 ");
    clock->Move(4001);
    EXPECT_EQ(Popups(), "");
    EXPECT_EQ(Hard(), "") << "he has never come there";
}

// A new device begins a stretch before its player has signed in, whose account is far beyond it.
TEST_F(MapEventsTest, WhoHasPlayedNoHardLevelIsntPraisedForThem) {
    PlanStretches({{14, 16}});
    Popups();
    Win(25);
    EXPECT_EQ(Popups(), "");
    EXPECT_FALSE(hardLevels->Find("14-16"));
}

TEST_F(MapEventsTest, AStretchDoesntWaitForTheNewsOfItsEnd) {
    PlanStretches({{12, 14}});
    Popups();
    hardLevels->MarkAsShown("12-14");
    clock->Move(4001);
    EXPECT_EQ(Popups(), "ExpiredPopup ");
    EXPECT_FALSE(views.GetTopLayerView()) << "it is only asked";
    EXPECT_EQ(Hard(), "");
}

TEST_F(MapEventsTest, WhoComesBackWeeksLaterHearsNothingOfAStretch) {
    PlanStretches({{12, 14}});
    const FeatureData untilItsDate = planned[0];
    FeatureData forADay = untilItsDate;
    forADay.Id = "for a day";
    forADay.MaxDuration = static_cast<int>(day);
    forADay.EndUnixTime += static_cast<int>(60 * day);
    for (const FeatureData& stretch : {untilItsDate, forADay}) {
        Plan({stretch});
        EXPECT_EQ(Popups(), "ReachedPopup ") << stretch.Id;
        hardLevels->MarkAsShown(stretch.Id);
        clock->Move(20 * day);
        EXPECT_EQ(Popups(), "") << stretch.Id;
        EXPECT_EQ(Hard(), "") << stretch.Id;
    }
}

TEST_F(MapEventsTest, StretchesThatNobodyHearsOfEndToo) {
    PlanStretches({{12, 14}, {11, 13}}, false);
    EXPECT_EQ(Popups(), "");
    EXPECT_EQ(Hard(), "11 12 13 14 ");
    Win(13);
    EXPECT_EQ(Popups(), "");
    EXPECT_EQ(Hard(), "12 13 14 ");
    Plan(
        {MakeEvent("elsewhere", "hard-levels", 3,
                   R"({"LevelDatabaseContext": "daily", "LevelRange": {"FromHumanNumber": 1, "ToHumanNumber": 20}})")});
    Popups();
    EXPECT_TRUE(hardLevels->Find("elsewhere"));
    clock->Move(4001);
    Popups();
    EXPECT_EQ(Hard(), "");
    EXPECT_FALSE(hardLevels->Find("elsewhere"));
}

TEST_F(MapEventsTest, WhoNeverHeardOfARushHearsNothingOfItsEnd) {
    const auto popups = MakeLevelRushPopups(rush, std::make_shared<LevelRushMapPlugin>(rush, progression, *settings));
    for (const bool isExplained : {false, true}) {
        rush->Activate(true);
        if (isExplained) rush->NoteExplained();
        Win(isExplained ? 13 : 12);
        while (rush->Claim()) {
        }
        clock->Move(601);
        EXPECT_EQ(Ask(popups, "LevelRush"), isExplained ? "EndedPopup " : "");
        EXPECT_EQ(rush->IsRunning(), isExplained);
    }
    Plan({MakeEvent("next", "level-rush")});
    EXPECT_EQ(Ask(popups, "LevelRush"), "StartedPopup ") << "that is all he needs to hear";
}

TEST_F(MapEventsTest, ARushThatAnOlderGameHasBegunTellsOfItsEnd) {
    const auto popups = MakeLevelRushPopups(rush, std::make_shared<LevelRushMapPlugin>(rush, progression, *settings));
    rush->Activate(true);
    std::string stored = settings->GetPrivateSettings().Write();
    const std::string added = "\"ex\":false";
    ASSERT_TRUE(stored.contains(added));
    settings->SetSettings(Json::Parse(stored.replace(stored.find(added), added.size(), "\"older\":1")), {});
    Win(12);
    while (rush->Claim()) {
    }
    clock->Move(601);
    EXPECT_EQ(Ask(popups, "LevelRush"), "EndedPopup ");
}

// The player has reached level 12. Its entry on the map is 12 as well, because a gate lies before it.
TEST_F(MapEventsTest, PresentsAreOpenedByWhoComesToThemInTime) {
    EXPECT_FALSE(rush->HasActivationTriggerForLevel(10)) << "the gate has the number of the level before it";
    ASSERT_TRUE(rush->HasActivationTriggerForLevel(12));
    rush->Activate(true);
    EXPECT_FALSE(rush->HasActivationTriggerForLevel(12)) << "one runs";
    EXPECT_EQ(rush->GetUnclaimedRewards(), (std::vector{0, 1})) << "the third lies behind the last level";
    EXPECT_EQ(rush->Claim(), std::nullopt);
    Win(14);
    clock->Move(601);
    EXPECT_TRUE(rush->ShouldDeactivateFeature());
    EXPECT_EQ(rush->Claim(), 0) << "what is earned stays his";
    EXPECT_EQ(rush->Claim(), 1);
    EXPECT_EQ(inventory->Coins(), 30);
    EXPECT_FALSE(rush->IsRunning());
    EXPECT_EQ(rush->Claim(), std::nullopt);
}

TEST_F(MapEventsTest, LevelsThatAreWonAfterItsEndOpenNoPresents) {
    rush->Activate(true);
    features->ApplicationWillEnterForeground();  // from here on nobody confirms the time
    Win(12);
    clock->Move(601);
    rush->FollowTime();
    Win(14);
    EXPECT_EQ(rush->Claim(), 0) << "he had come there in time";
    rush->FollowTime();
    EXPECT_EQ(rush->Claim(), std::nullopt);
    clock->Move(-601);
    rush->FollowTime();
    EXPECT_EQ(rush->Claim(), 1) << "only the clock was wrong";
}

TEST_F(MapEventsTest, PresentsThatAreEarnedComeAlsoWhenRushesAreSwitchedOff) {
    const auto popups = MakeLevelRushPopups(rush, std::make_shared<LevelRushMapPlugin>(rush, progression, *settings));
    rush->Activate(true);
    const UserSettingsDTO begun = TwoDevices::Copy(*settings);
    Win(14);
    const UserSettingsDTO waiting = TwoDevices::Copy(*settings);
    configuration->Set(Json::Parse(Text::Replace(configurationText, "\"LevelRushConfig\": {\"Enabled\": true",
                                                 "\"LevelRushConfig\": {\"Enabled\": false")));
    EXPECT_EQ(Ask(popups, "LevelRush"), "");
    EXPECT_EQ(inventory->Coins(), 0) << "it may be switched on again";
    clock->Move(601);
    EXPECT_EQ(Ask(popups, "LevelRush"), "");
    EXPECT_EQ(inventory->Coins(), 30);
    EXPECT_FALSE(rush->IsRunning());

    settings->SetSettings(begun.privateSettings, begun.publicSettings);
    rush->End();  // on another device
    TwoDevices::Join(*settings, begun, waiting, TwoDevices::Copy(*settings));
    EXPECT_EQ(inventory->Coins(), 30);
}

TEST_F(MapEventsTest, APresentMayBeReplacedWhileItFalls) {
    rush->Activate(true);
    auto& present = Resources::Clone("LevelRush/LevelRushPresent").Need<LevelRushPresent>();
    present.Initialize(rush, 0);
    const auto falling = Fiber::Run(present.AnimateDrop({0, 500, 0}));
    Frames(3);
    present.Owner().Destroy();
    Frames(60);
    EXPECT_TRUE(falling->IsTerminated());
}

// The player has come to the first present on a device without a connection.
TEST_F(MapEventsTest, APresentIsHadOnceWhateverAnotherDeviceDoesWithItsRush) {
    const auto copy = [&] { return TwoDevices::Copy(*settings); };
    rush->Activate(true);
    const UserSettingsDTO begun = copy();
    Win(12);
    const UserSettingsDTO waiting = copy();
    settings->SetSettings(begun.privateSettings, begun.publicSettings);
    clock->Move(601);
    rush->FollowTime();
    const UserSettingsDTO over = copy();
    rush->End();
    Win(16);
    const UserSettingsDTO ended = copy();
    rush->Activate(true);
    const UserSettingsDTO next = copy();
    for (const UserSettingsDTO* other : {&over, &ended, &next}) {
        for (const bool isHere : {true, false}) {
            TwoDevices::Join(*settings, begun, isHere ? waiting : *other, isHere ? *other : waiting);
            rush->Claim();
            EXPECT_EQ(inventory->Coins(), 10) << "the second one was too late";
            EXPECT_EQ(rush->IsRunning(), other != &ended);
        }
    }
}

// Each device has a rush of its own or the planned one, which lasts longer. Both know nothing of each other at first.
TEST_F(MapEventsTest, EachRushGivesItsPresentOnceInWhateverOrderTwoDevicesMeet) {
    struct Device {
        std::string what;
        bool isPlanned, isEarned, hasEnded;
        UserSettingsDTO file;
    };
    planned = {MakeEvent("planned", "level-rush")};
    Plan(planned);
    const UserSettingsDTO before = TwoDevices::Copy(*settings);
    std::vector<Device> devices;
    for (const bool isPlanned : {false, true}) {
        for (const char* state : {"runs", "waits", "claimed", "ended"}) {
            settings->SetSettings(before.privateSettings, before.publicSettings);
            clock->Move(1);  // the game names its own by the second
            const std::string_view what(state);
            rush->Activate(!isPlanned);
            if (what != "runs") Win(12);
            if (what == "claimed" || what == "ended") rush->Claim();
            if (what == "ended") rush->End();
            devices.push_back({fmt::format("{} {}", isPlanned ? "planned" : "own", what), isPlanned, what != "runs",
                               what == "ended", TwoDevices::Copy(*settings)});
        }
    }
    const auto claim = [&] {
        while (rush->HasUnclaimedRewards()) rush->Claim();
    };
    for (const Device& here : devices) {
        for (const Device& there : devices) {
            SCOPED_TRACE(here.what + " here, " + there.what + " there");
            // Levels count for the rush that goes on, whichever device they were won on.
            const auto runs = [&](bool isPlanned) {
                return (here.isPlanned == isPlanned && !here.hasEnded) ||
                       (there.isPlanned == isPlanned && !there.hasEnded);
            };
            const auto isGiven = [&](bool isPlanned) {
                const bool goesOn = runs(isPlanned) && (isPlanned || !runs(true));
                return (here.isEarned && (goesOn || here.isPlanned == isPlanned)) ||
                       (there.isEarned && (goesOn || there.isPlanned == isPlanned));
            };
            const int coins = 10 * (isGiven(false) + isGiven(true));
            TwoDevices::Join(*settings, before, here.file, there.file);
            claim();
            EXPECT_EQ(inventory->Coins(), coins);
            const UserSettingsDTO joined = TwoDevices::Copy(*settings);
            TwoDevices::Join(*settings, there.file, there.file, joined);
            claim();
            EXPECT_EQ(inventory->Coins(), coins) << "on the other one";
        }
    }
}

// The player has begun anew on one of them before he signed in there.
TEST_F(MapEventsTest, OwnRushesThatBeganAtDifferentLevelsAreTwo) {
    const UserSettingsDTO before = TwoDevices::Copy(*settings);
    rush->Activate(true);
    Win(12);
    const UserSettingsDTO waiting = TwoDevices::Copy(*settings);
    settings->SetSettings(before.privateSettings, before.publicSettings);
    clock->Move(1);
    Win(15);
    rush->Activate(true);
    Win(16);
    EXPECT_EQ(rush->Claim(), 0);
    const UserSettingsDTO farther = TwoDevices::Copy(*settings);
    for (const bool isHere : {true, false}) {
        TwoDevices::Join(*settings, before, isHere ? waiting : farther, isHere ? farther : waiting);
        EXPECT_EQ(rush->Claim(), std::nullopt) << "the second present of the first one wasn't earned";
        EXPECT_EQ(inventory->Coins(), 20);
    }
}

// On one of them he was farther than on the other when the planned rush began.
TEST_F(MapEventsTest, LevelsThatWereWonBeforeARushOpenNoPresentsWhereTwoDevicesMeet) {
    Plan({MakeEvent("planned", "level-rush")});
    const UserSettingsDTO before = TwoDevices::Copy(*settings);
    rush->Activate(false);
    const UserSettingsDTO behind = TwoDevices::Copy(*settings);
    settings->SetSettings(before.privateSettings, before.publicSettings);
    Win(15);
    rush->Activate(false);
    const UserSettingsDTO ahead = TwoDevices::Copy(*settings);
    for (const bool isHere : {true, false}) {
        TwoDevices::Join(*settings, before, isHere ? behind : ahead, isHere ? ahead : behind);
        EXPECT_EQ(rush->Claim(), std::nullopt);
        Win(16);
        EXPECT_EQ(rush->Claim(), 0);
        EXPECT_EQ(rush->Claim(), std::nullopt);
    }
}

TEST_F(MapEventsTest, ARushCallsNobodyByTheNameOfWhoHasSignedOut) {
    account->user = CloudUser{.cloudId = "ida", .displayName = "Ida Holm"};
    rush->Activate(true);
    const auto names = [&] { return notifications->notifications.at(0).Body.contains("Ida"); };
    EXPECT_TRUE(names());
    account->user.reset();
    account->userChanged.Raise({});
    EXPECT_FALSE(names());
}

// The player has won level 11 and closed the game at its result.
TEST_F(MapEventsTest, ARushBeginsOnceAtALevelThatWasOpenedUnseen) {
    EXPECT_EQ(rush->LevelToBeginAt(-1), 12);
    rush->Activate(true);
    clock->Move(601);
    rush->End();
    EXPECT_EQ(rush->LevelToBeginAt(-1), -1) << "he is still there";
    EXPECT_EQ(rush->LevelToBeginAt(12), 12) << "another player comes there";
}

TEST_F(MapEventsTest, WhoWasAwayForDaysFindsMoreBallsInHisNextLevel) {
    HearTheTime();
    EXPECT_FALSE(comeback->VisitMap()) << "he has never been here";
    clock->Move(3 * day - 60);
    EXPECT_FALSE(comeback->VisitMap());
    clock->Set(4 * day);
    EXPECT_FALSE(comeback->VisitMap()) << "he has only set his clock";
    clock->Set(-4 * day);
    for (const double wrong : {-30 * day, 30 * day}) {
        clock->Set(wrong);
        EXPECT_FALSE(comeback->VisitMap());
        clock->Set(-wrong);
        EXPECT_FALSE(comeback->VisitMap()) << "he has only set it right again";
    }
    clock->Move(3 * day);
    EXPECT_TRUE(comeback->VisitMap());
    EXPECT_TRUE(comeback->VisitMap()) << "the game was closed before its turn came";
    EXPECT_TRUE(comeback->Give().hasMoreBalls);
    EXPECT_EQ(inventory->Coins(), 50);
    EXPECT_TRUE(comeback->IsActiveOnLevel(12));
    clock->Move(9 * day);
    EXPECT_FALSE(comeback->VisitMap()) << "they still wait";
    Win(12);
    EXPECT_FALSE(comeback->IsActiveOnLevel(12));
    clock->Move(3 * day);
    EXPECT_TRUE(comeback->VisitMap());

    // The player plays daily on another device, of which this one hears only later. So he wasn't away.
    settings->SetOtherDevices(IUserSettings::OtherDevices::Unheard);
    EXPECT_FALSE(comeback->VisitMap());
    settings->SetOtherDevices(IUserSettings::OtherDevices::Heard);
    EXPECT_TRUE(comeback->VisitMap());
    ReengagementRewardManager::PersistableState merged =
        settings->GetSettings<ReengagementRewardManager::PersistableState>();
    ReengagementRewardManager::PersistableState other;
    other.LastDateVisitedMap = clock->UtcNow();
    merged.MergeFromOther(other, nullptr);
    EXPECT_EQ(merged.LastDateVisitedMap, clock->UtcNow());
}

// The gate has the number of the level before it, the tenth.
TEST_F(MapEventsAtGateTest, NoStretchBeginsWhoseLevelsAreWon) {
    PlanStretches({{8, 10}});
    EXPECT_EQ(Popups(), "");
    EXPECT_EQ(Popups(), "");
    PlanStretches({{8, 11}});
    Popups();
    EXPECT_TRUE(hardLevels->Find("8-11"));
}

TEST_F(MapEventsAtGateTest, WhoComesBackFindsTheGateOpen) {
    ASSERT_TRUE(gates->PlayerOnGate());
    HearTheTime();
    comeback->VisitMap();
    clock->Move(4 * day);
    ASSERT_TRUE(comeback->VisitMap());
    const auto gift = comeback->Give();
    EXPECT_TRUE(gift.hasOpenedGate);
    EXPECT_FALSE(gates->PlayerOnGate());
    EXPECT_FALSE(comeback->IsActiveOnLevel(11));
    EXPECT_FALSE(comeback->VisitMap());
}
