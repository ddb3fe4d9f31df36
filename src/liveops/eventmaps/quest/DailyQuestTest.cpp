#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "cloud/sync/CloudTypes.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "levels/MainProgressionManager.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/eventmaps/quest/DailyQuestFlows.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/PretendShop.h"

namespace {

using State = DailyQuest::PersistableState;

DateTime May(int day, int hour = 0, int minute = 0) {
    return DateTime::Of(2026, 5, day, hour, minute, 0, DateTime::Kind::Local).ToUtc();
}

// A configuration with this many quests. The first one brings one coin, the second one two, and so on.
std::string Config(int quests, int headStart = 0) {
    std::string list;
    for (int i = 1; i <= quests; ++i)
        list += fmt::format(R"({}{{"Title": "Day {}", "Rewards": [{{"Type": "Coin", "Amount": {}}},
                            {{"Type": "BoosterShield", "Amount": -1}}]}})",
                            i > 1 ? "," : "", i, i);
    return fmt::format(R"({{"DailyQuestConfig": {{"InUse": true, "LevelRequiredForDailyQuests": 2,
                           "HeadStartAmountInDays": {}, "DailyQuests": [{}]}}}})",
                       headStart, list);
}

struct FriendsSettings final : IFriendsCache {
    std::vector<CloudUser> users;
    std::vector<UserSettingsForCloudUser> settings;
    const std::vector<CloudUser>& GetFriendsCloudUser() const override { return users; }
    const std::vector<UserSettingsForCloudUser>& GetFriendsSettings() const override { return settings; }
};

struct NewPlayer : testing::Test {
    NewPlayer() {
        RegisterCloudTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        VantrelPlayerPrefs::SetGameSecret("secret");
    }
    Scene scene;
};

struct DailyQuestTest : NewPlayer {
    DailyQuestTest() { Start(); }
    // Starts the game with what was saved, as after it was killed.
    void Start(const std::string& config = Config(14)) {
        quest.reset();
        settings = std::make_shared<UserSettingsManager>(0, friends, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        progression =
            std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>());
        progression->Developer_CompleteLevels(1, 1, false);
        quest = std::make_shared<DailyQuest>(DailyQuest::Services{settings,
                                                                  std::make_shared<ConfigurationRepository>(config),
                                                                  progression,
                                                                  inventory,
                                                                  shop,
                                                                  account,
                                                                  {},
                                                                  std::make_shared<PresentPlayer>(account, settings),
                                                                  clock,
                                                                  hasTournaments});
    }
    void Win() {
        quest->SubmitCurrentDailyQuestCompletion(quest->CurrentQuestIndex());
        quest->ConsumePendingReward();
    }
    State& GetState() { return settings->GetSettings<State>(); }

    bool hasTournaments = true;
    std::shared_ptr<FriendsSettings> friends = std::make_shared<FriendsSettings>();
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::shared_ptr<PretendShop> shop = std::make_shared<PretendShop>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>(May(10, 18, 30));
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> inventory;
    std::shared_ptr<MainProgressionManager> progression;
    std::shared_ptr<DailyQuest> quest;
};

}  // namespace

TEST_F(DailyQuestTest, TheNextQuestIsDueFromMidnightToMidnight) {
    EXPECT_EQ(quest->GetSecondsLeftTillQuestExpiredStr(), "5:30:00") << "the first one begins when he comes";
    quest->StartChallenge();
    EXPECT_EQ(quest->GetSecondsLeftTillQuestExpiredStr(), "5:30:00");
    EXPECT_TRUE(quest->WantsAttention());
    Win();
    EXPECT_TRUE(quest->HasQuestCooldown());
    EXPECT_FALSE(quest->WantsAttention());
    EXPECT_EQ(quest->GetSecondsLeftInCooldownStr(), "5:30:00");
    clock->now = May(11);
    EXPECT_FALSE(quest->HasQuestCooldown());
    EXPECT_EQ(quest->GetSecondsLeftTillQuestExpiredStr(), "24:00:00");
    clock->now = May(12);
    EXPECT_EQ(quest->RecordMissedQuests(), 0);
    EXPECT_EQ(quest->GetSecondsLeftTillQuestExpiredStr(), "24:00:00") << "the next one, for this one is missed";
}

TEST_F(DailyQuestTest, AListenerThatFailsHoldsUpNobody) {
    const Log::Capture log;
    const auto fail = [] { Fail("no reminder"); };
    const Subscription reset = quest->ChallengeReset.Subscribe(fail), completed = quest->QuestCompleted.Subscribe(fail);
    quest->StartChallenge();
    Win();
    EXPECT_EQ(quest->CurrentQuestIndex(), 1);
}

TEST_F(DailyQuestTest, EachMissedDayCostsTheLastQuestThatIsLeft) {
    for (const auto& [opened, missed] :
         {std::pair(May(11, 10), 0), std::pair(May(12, 10), 1), std::pair(May(14, 0, 30), 3)}) {
        clock->now = May(10, 18, 30);
        GetState() = {};
        quest->StartChallenge();
        Win();
        clock->now = opened;
        EXPECT_EQ(quest->RecordMissedQuests(), missed);
        EXPECT_EQ(quest->RecordMissedQuests(), 0) << "told once";
        EXPECT_EQ(quest->GetQuestState(13 - missed), DailyQuest::QuestState::Incomplete);
        EXPECT_EQ(quest->GetQuestState(13),
                  missed ? DailyQuest::QuestState::Missed : DailyQuest::QuestState::Incomplete);
        EXPECT_FALSE(quest->HasQuestCooldown());
        clock->Move(86400);
        EXPECT_EQ(quest->RecordMissedQuests(), 1) << "he stayed away for another day";
    }
}

TEST_F(DailyQuestTest, WhateverIsStoredHoldsThePresentOnce) {
    quest->StartChallenge();
    for (int i = 0; i < 2; ++i) quest->SubmitCurrentDailyQuestCompletion(0);
    quest->SubmitCurrentDailyQuestCompletion(1);
    Start();  // killed before it was fetched
    ASSERT_TRUE(quest->HasPendingReward());
    std::vector<std::pair<int, bool>> stored;
    const auto saved =
        settings->settingsSaved.Subscribe([&] { stored.emplace_back(inventory->Coins(), quest->HasPendingReward()); });
    EXPECT_EQ(quest->ConsumePendingReward(), 0);
    EXPECT_EQ(quest->ConsumePendingReward(), std::nullopt);
    for (const auto& state : stored) EXPECT_EQ(state, std::pair(1, false));
    EXPECT_FALSE(stored.empty());
    Start();
    EXPECT_EQ(quest->CurrentQuestIndex(), 1);
    EXPECT_EQ(inventory->Coins(), 1);
    EXPECT_EQ(settings->GetSettings<DailyQuest::PublicState>().CompletedQuestNumber, 1);
    // The level was still being played here when another device completed the quest.
    quest->SubmitCurrentDailyQuestCompletion(0);
    EXPECT_FALSE(quest->HasPendingReward());
}

TEST_F(DailyQuestTest, AShorterListLeavesHimThePresentThatHeHasWon) {
    quest->StartChallenge();
    for (int i = 0; i < 9; ++i) Win();
    quest->SubmitCurrentDailyQuestCompletion(9);
    const int coins = inventory->Coins();
    Start(Config(7));
    quest->ConsumePendingReward();
    EXPECT_EQ(inventory->Coins(), coins + 7);
    EXPECT_TRUE(quest->StartAnewIfExpired());
}

TEST_F(DailyQuestTest, AnotherChallengeBeginsWhenOneIsOver) {
    int begun = 0;
    quest->ChallengeReset.SubscribeForever([&] { ++begun; });
    quest->StartChallenge();
    quest->StartChallenge();
    EXPECT_EQ(begun, 1);
    clock->now = May(24, 18, 29);
    EXPECT_FALSE(quest->StartAnewIfExpired());
    EXPECT_EQ(quest->DaysLeftInChallenge(), 1);
    clock->now = May(24, 18, 30);
    EXPECT_TRUE(quest->StartAnewIfExpired()) << "14 days have passed";
    EXPECT_EQ(quest->DaysLeftInChallenge(), 14);

    clock->Move(11 * 86400);
    quest->RecordMissedQuests();
    EXPECT_FALSE(quest->StartAnewIfExpired());
    for (int i = 0; i < 3; ++i) {
        EXPECT_FALSE(quest->StartAnewIfExpired());
        Win();
    }
    EXPECT_TRUE(quest->StartAnewIfExpired()) << "three of fourteen were left";

    EXPECT_TRUE(quest->HasQuestCooldown()) << "he has won today";
    for (int day = 0; day < 14; ++day) {
        clock->Move(86400);
        EXPECT_EQ(quest->RecordMissedQuests(), 0) << "day " << day;
        EXPECT_FALSE(quest->HasQuestCooldown());
        EXPECT_FALSE(quest->StartAnewIfExpired());
        Win();
    }
    EXPECT_TRUE(quest->StartAnewIfExpired());
}

TEST_F(DailyQuestTest, GivesNoTicketsWhereThereAreNoTournaments) {
    hasTournaments = false;
    Start(*Resources::LoadBytes("Configuration/configuration.json"));
    for (int i = 0; i < quest->Length(); ++i) {
        const auto rewards = quest->GetQuestInfo(i)->Rewards;
        EXPECT_FALSE(rewards.empty()) << "day " << i + 1;
        EXPECT_TRUE(std::ranges::none_of(rewards, DailyQuest::TicketRank)) << "day " << i + 1;
    }
}

// Whoever buys all waits away pays more coins than the presents hold.
TEST_F(DailyQuestTest, WaitsAreNoBargain) {
    const std::string text = *Resources::LoadBytes("Configuration/configuration.json");
    const auto quests = ConfigurationRepository(text).GetConfig<DailyQuestConfig>()->Quests;
    int coins = 0, price = 0;
    for (const DailyQuestInfo& quest : quests) coins += ItemPackageExtensions::GetAmount(quest.Rewards, "Coin");
    for (const Json& item : *Json::Parse(text)["ShopConfig"]["ShopItems"].AsList())
        if (item["Identifier"] == Json("ShopItemSkipWaitDailyQuest"))
            price = static_cast<int>(item["CurrencyPrice"].AsInteger().value());
    EXPECT_GT(price * std::ssize(quests), coins);
}

TEST_F(DailyQuestTest, AClockThatIsSetHoldsUpNobodyAndTakesNothing) {
    quest->StartChallenge();
    Win();
    const DateTime evening =
        std::exchange(clock->now, DateTime::Of(2026, 3, 31, 18, 30, 0, DateTime::Kind::Local).ToUtc());
    EXPECT_FALSE(quest->HasQuestCooldown());
    EXPECT_FALSE(quest->StartAnewIfExpired());
    EXPECT_EQ(quest->RecordMissedQuests(), 0);
    EXPECT_EQ(quest->DaysLeftInChallenge(), 14);
    EXPECT_EQ(quest->GetSecondsLeftTillQuestExpiredStr(), "29:30:00");
    clock->now = evening;
    EXPECT_TRUE(quest->HasQuestCooldown());

    clock->Move(3 * 86400.0);  // he plays there, and comes back
    quest->RecordMissedQuests();
    Win();
    clock->Move(-3 * 86400.0);
    EXPECT_FALSE(quest->HasQuestCooldown());
    EXPECT_EQ(quest->RecordMissedQuests(), 0);
}

// As with an empty battery, far from any network that knows the date.
TEST_F(DailyQuestTest, WhoPlaysWhileTheClockIsBehindHasMissedNothing) {
    quest->StartChallenge();
    settings->SetOtherDevices(IUserSettings::OtherDevices::Unheard);
    clock->Move(-400 * 86400.0);
    for (int day = 0; day < 3; ++day) {
        Win();
        clock->Move(86400);
    }
    clock->Move(400 * 86400.0);
    settings->SetOtherDevices(IUserSettings::OtherDevices::Heard);
    EXPECT_EQ(quest->RecordMissedQuests(), 0);
}

TEST_F(DailyQuestTest, TheDaysOfWhoPlaysElsewhereAreNotLost) {
    quest->StartChallenge();
    clock->Move(20 * 86400.0);
    settings->SetOtherDevices(IUserSettings::OtherDevices::Unheard);  // another device of his may have gone on
    EXPECT_EQ(quest->RecordMissedQuests(), 0);
    EXPECT_FALSE(quest->StartAnewIfExpired());
    settings->SetOtherDevices(IUserSettings::OtherDevices::Heard);
    EXPECT_EQ(quest->RecordMissedQuests(), 14);
    EXPECT_TRUE(quest->StartAnewIfExpired());
}

TEST_F(DailyQuestTest, WhatIsPaidForComesWhoeverWaitsForIt) {
    quest->StartChallenge();
    GetState().MissedQuestCount = 2;
    shop->ShopItemBought.Raise(ShopItem{.Type = "ShopItemSkipPlayDailyQuest"});
    shop->ShopItemBought.Raise(ShopItem{.Type = "ShopItemSkipPlayDailyQuest"});
    EXPECT_EQ(quest->ConsumePendingReward(), 0);
    EXPECT_TRUE(GetState().CompletedQuests[0].Skipped);
    EXPECT_TRUE(quest->HasQuestCooldown());
    EXPECT_EQ(GetState().MissedQuestCount, 1);
    shop->ShopItemBought.Raise(ShopItem{.Type = "ShopItemSkipWaitDailyQuest"});
    EXPECT_FALSE(quest->HasQuestCooldown());
    EXPECT_EQ(quest->GetSecondsLeftTillQuestExpiredStr(), "5:30:00");
    EXPECT_EQ(GetState().MissedQuestCount, 0);
}

TEST_F(DailyQuestTest, TheFirstDaysAreAPresentForWhoHasJustUnlockedThem) {
    const auto isLedThere = [this] {
        MapPopupFlow popups;
        DailyQuestUnlockPopup(quest, progression, nullptr).TryShowPopup(-1, popups);
        return !popups.popups.empty();
    };
    Start(Config(14, 3));
    quest->StartChallenge(true);
    EXPECT_EQ(quest->ConsumeHeadStart(), 0);
    EXPECT_EQ(quest->ConsumeHeadStart(), 1);
    Start(Config(14, 3));  // killed in between
    EXPECT_TRUE(isLedThere());
    EXPECT_EQ(quest->ConsumeHeadStart(), 2);
    EXPECT_EQ(quest->ConsumeHeadStart(), std::nullopt);
    EXPECT_FALSE(isLedThere());
    EXPECT_EQ(inventory->Coins(), 1 + 2 + 3);
    EXPECT_EQ(quest->CurrentQuestLevel().Index(), 3);
    EXPECT_FALSE(quest->HasQuestCooldown());

    Start(Config(14));
    GetState() = {};
    quest->StartChallenge(true);
    Start(Config(14, 3));
    EXPECT_FALSE(quest->IsHeadStartPending()) << "there was none when he unlocked them";
    Start(Config(2, 3));
    GetState() = {};
    quest->StartChallenge(true);
    while (quest->ConsumeHeadStart()) {
    }
    EXPECT_TRUE(quest->StartAnewIfExpired());
    EXPECT_FALSE(quest->IsHeadStartPending()) << "he has had all presents of a challenge";
}

// The configuration may change at any time, also to one with fewer presents.
TEST_F(DailyQuestTest, AChallengeIsAsLongAsItsLevelsAndPresentsLast) {
    Start(Config(40));
    quest->StartChallenge();
    EXPECT_EQ(quest->Length(), 14) << "there are no more levels";
    for (int i = 0; i < 3; ++i) Win();
    Start(Config(3));
    EXPECT_TRUE(quest->StartAnewIfExpired());
    Start(Config(14));
    EXPECT_EQ(quest->Length(), 3);
    Start(Config(0));
    EXPECT_FALSE(quest->IsChallengeAvailable());
    EXPECT_FALSE(quest->StartAnewIfExpired());
}

TEST_F(DailyQuestTest, FriendsWhoWentOnBringACoinEach) {
    const auto show = [&](const char* id, int progress) {
        const CloudUser user{.cloudId = std::string("cloud-") + id, .externalId = id};
        account->friends.push_back(user);
        friends->settings.push_back(
            {.cloudId = user.cloudId, .publicSettings = JsonTable{{"dqPublic", JsonTable{{"ldq", progress}}}}});
    };
    show("mia", 2), show("leo", 0), show("ada", 5);
    Start();
    auto moved = quest->friends.RewardFriendsProgress();
    ASSERT_EQ(moved.size(), 2u);
    EXPECT_EQ(moved[1].FacebookId, "ada");
    EXPECT_EQ(moved[1].NewQuestIndex, 5);
    Start();
    EXPECT_TRUE(quest->friends.RewardFriendsProgress().empty()) << "he has seen them";
    friends->settings.clear(), account->friends.clear();
    show("mia", 3), show("ada", 1);
    moved = quest->friends.RewardFriendsProgress();
    ASSERT_EQ(moved.size(), 1u);
    EXPECT_EQ(moved[0].OldQuestIndex, 2);
    EXPECT_EQ(quest->friends.GetLastKnownFriendsProgress(), (std::map<std::string, int>{{"ada", 1}, {"mia", 3}}));
    EXPECT_EQ(inventory->Coins(), 3);

    // A player who signs out has no friends until he returns, and other players have their own ones.
    const auto listed = account->friends;
    for (const char* player : {"", "me", "ben", "me"}) {
        account->user = *player ? std::optional(CloudUser{.cloudId = player}) : std::nullopt;
        account->friends = *player ? listed : std::vector<CloudUser>();
        if (player == std::string_view("ben")) account->friends.pop_back();
        EXPECT_EQ(quest->friends.RewardFriendsProgress().size(), player == std::string_view("ben") ? 1u : 0u) << player;
    }
}

TEST(DailyQuestState, TwoDevices) {
    const DateTime now = DateTime::Now();
    const auto make = [&](int daysAgo, int completed, int challenge = 1, bool isPending = false) {
        State state;
        if (daysAgo >= 0) state.Reset(14, now - TimeSpan::FromDays(daysAgo));
        state.CompletedQuests.resize(static_cast<std::size_t>(completed));
        if (isPending) state.Pending = PendingReward{completed, false};
        state.Challenge = challenge;
        return state;
    };
    const State never = make(-1, 0, 0), three = make(5, 3), won = make(5, 3, 1, true), four = make(5, 4),
                five = make(5, 5), last = make(13, 13), next = make(0, 0, 2), over = make(20, 9);
    struct Case {
        const char* what;
        std::optional<State> last;
        State here, there, merged;
    };
    for (const Case& c : std::vector<Case>{
             {"signs in, and has a challenge there", {}, never, three, three},
             {"signs in, and is farther here", {}, four, three, four},
             {"signs in, and was farther there, long ago", {}, three, over, make(5, 3, 2)},
             {"his own is over", {}, over, three, make(5, 3, 2)},
             {"won there, and not fetched yet", three, three, won, won},
             {"fetched there what was won here", won, won, four, four},
             {"nothing happened there", three, won, three, won},
             {"played on both", three, four, five, five},
             {"another challenge has begun there", last, last, next, next},
             {"another challenge has begun here", last, next, last, next},
             {"the same, and the old one was played there", make(13, 12), next, last, next},
         }) {
        State state = c.here;
        state.MergeFromOther(c.there, c.last ? &*c.last : nullptr);
        EXPECT_EQ(state, c.merged) << c.what;
    }

    // Friends see the progress in the player's present challenge, and not in his best one.
    for (const auto& [last, here, there, merged] :
         {std::array{13, 13, 0, 0}, {13, 0, 13, 0}, {3, 4, 5, 5}, {3, 5, 4, 5}}) {
        DailyQuest::PublicState state{here};
        const DailyQuest::PublicState before{last};
        state.MergeFromOther({there}, &before);
        EXPECT_EQ(state.CompletedQuestNumber, merged);
    }
}

// Whatever the hour, one of these players has another day than Greenwich.
TEST(DailyQuestState, OfAnOlderGameGoesOn) {
    for (const char* zone : {"Etc/GMT-14", "Etc/GMT+12"}) {
        setenv("TZ", zone, 1), tzset();
        State state;
        state.StartDayId = DateHelper::GetDayId() - 5;
        state.CompletedQuestNumber = 4;
        state.OldPendingReward = true;
        state.LastNumberOfUnavailableQuests = 1;
        EXPECT_TRUE(state.UpdateStructureToLatestVersionIfNeeded());
        EXPECT_EQ(state.Pending, (PendingReward{4, false}));
        EXPECT_EQ(state.CompletedQuests.size(), 4u);
        EXPECT_EQ(state.MissedQuestCount, 1);
        EXPECT_EQ(state.QuestTimerEndDateString,
                  DateHelper::GetLocalTimeFromDayId(DateHelper::GetDayId() + 1).Format("MM/dd/yyyy HH:mm"))
            << "today's quest ends at his midnight";
        EXPECT_FALSE(state.HasChallengeExpired(24, DateTime::Now()));
        EXPECT_FALSE(state.UpdateStructureToLatestVersionIfNeeded());
    }
}
