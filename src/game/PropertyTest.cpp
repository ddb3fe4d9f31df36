// What a player owns once, he has once: two devices give it while neither hears of the other, and what one of them has
// gathered alone isn't lost.
#include <algorithm>
#include <map>

#include "base/Log.h"
#include "base/SystemClock.h"
#include "boot/GameEventManager.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/UserSettingsManager.h"
#include "game/SeasonTest.h"
#include "inventory/InventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/eventmaps/SlidesAndLadders.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/mapevents/EngagementRewards.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/PiggyBankManager.h"
#include "liveops/offers/SpecialOffers.h"
#include "liveops/offers/VipManager.h"
#include "liveops/offers/special/SpecialOffer.h"
#include "liveops/offers/special/SpecialOfferFlow.h"
#include "liveops/offers/vip/VipViews.h"
#include "liveops/seasonpass/SeasonPassProgression.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "lobby/Achievements.h"
#include "runtime/Random.h"
#include "shop/IShop.h"
#include "support/core/ConversationRequests.h"
#include "support/core/SupportServices.h"
#include "ui/Dialogs.h"
#include "ui/UIViewManager.h"

namespace {

struct PropertyTest : OnlineTest {
    using Deed = std::function<void(QuietGame&)>;

    // Ida comes on with her devices in turn, until each has heard all of the other.
    void Meet(const Deed& look = [](QuietGame&) {}) {
        for (const char* device : {"phone", "tablet", "phone"}) {
            QuietGame game = Start(device, "Ida Holm");
            game.SignIn();
            game.Synchronize();
            look(game);
        }
    }
    // Prepares a game on the phone, and lets the tablet hear of it.
    void Begin(const Deed& prepare) {
        {
            QuietGame phone = Start("phone", "Ida Holm");
            phone.Get<IMainProgression>()->Developer_CompleteLevels(40, 3, false);
            phone.SignIn();
            phone.Synchronize();
            prepare(phone);
            phone.Synchronize();
        }
        Meet();
    }
    // Does something on a device that has no connection.
    void On(const std::string& device, const Deed& deed) {
        QuietGame game = Start(device);
        deed(game);
    }
    void OnBoth(const Deed& deed) {
        for (const char* device : {"phone", "tablet"}) {
            On(device, deed);
            SystemClock::LetPass(std::chrono::minutes(2));
        }
    }
    // He signs in on the phone, whoever has played there before, and takes his own game.
    void Play(const std::string& person, const Deed& deed) {
        QuietGame game = Start("phone", person);
        EXPECT_TRUE(game.Await([&] { return game.Get<IAccount>()->HasValidCloudDevice(); }));
        game.TakeOwnGame();
        deed(game);
    }
    int Amount(InventoryItem item) {
        int amount = -1;
        Meet([&](QuietGame& game) { amount = game.Get<IInventoryManager>()->GetAmount(item); });
        return amount;
    }

    const Log::Capture log;
};

// ---- The piggy bank

PiggyBankManager& Pig(QuietGame& game) { return *game.Get<PiggyBankManager>(); }

void FillPig(QuietGame& game, int coins) {
    UIViewManager::Instance().onFadedToBlack.Raise();
    Pig(game).TutorialShown();
    Pig(game).AddCoins(coins);
}

}  // namespace

TEST_F(PropertyTest, PiggyBankStaysEmptyAfterItWasPaidFor) {
    Begin([](QuietGame& game) { FillPig(game, 300); });
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignIn();
        phone.Buy("piggybankopen");
        EXPECT_EQ(Pig(phone).CollectedCoins(), 0);
        phone.Synchronize();
    }
    On("tablet", [](QuietGame& game) { game.Get<IInventoryManager>()->AddCoins(1, "test"); });
    Meet([](QuietGame& game) { EXPECT_EQ(Pig(game).CollectedCoins(), 0); });
}

TEST_F(PropertyTest, PiggyBankGivesEachCoinOnce) {
    int before = 0;
    Begin([&](QuietGame& game) { FillPig(game, 40), before = game.Coins(); });
    On("phone", [](QuietGame& game) { Pig(game).AddCoins(200); });
    On("tablet", [](QuietGame& game) { Pig(game).ClaimContent(false); });
    int coins = 0, left = 0;
    const auto look = [&](QuietGame& game) { coins = game.Coins(), left = Pig(game).CollectedCoins(); };
    Meet(look);
    EXPECT_EQ(coins, before + 40);
    EXPECT_EQ(left, 200) << "gathered on the phone";
    OnBoth([](QuietGame& game) { Pig(game).ClaimContent(false); });
    Meet(look);
    EXPECT_EQ(coins + left, before + 240);
}

TEST_F(PropertyTest, PiggyBankGivesWhatWasPaidForWhateverTheOtherDeviceDoes) {
    int before = 0, coins = 0, left = 0;
    Begin([&](QuietGame& game) { FillPig(game, 0), before = game.Coins(); });
    for (const auto& [isPaidOnPhone, isPaidOnTablet] : {std::pair{true, false}, {false, true}, {true, true}}) {
        SCOPED_TRACE(fmt::format("{} {}", isPaidOnPhone, isPaidOnTablet));
        On("phone", [](QuietGame& game) { Pig(game).AddCoins(40); });
        Meet();
        for (const auto& [device, isPaid] : {std::pair{"phone", isPaidOnPhone}, {"tablet", isPaidOnTablet}}) {
            On(device, [&](QuietGame& game) {
                Pig(game).ClaimContent(isPaid);
                Pig(game).AddCoins(30);
            });
        }
        Meet([&](QuietGame& game) { coins = game.Coins(), left = Pig(game).CollectedCoins(); });
        EXPECT_EQ(coins, before += 80);
        EXPECT_EQ(left, 60) << "gathered since";
        On("phone", [&](QuietGame& game) { Pig(game).ClaimContent(false), before = game.Coins(); });
    }
}

TEST_F(PropertyTest, PiggyBankGivesWhatWasPaidForAlsoWhenItOpensMeanwhile) {
    int before = 0;
    On("phone", [&](QuietGame& game) {
        game.Get<IMainProgression>()->Developer_CompleteLevels(40, 3, false);
        FillPig(game, 300);
        before = game.Coins();
        const auto products = game.Get<InAppPurchase::IProducts>();
        EXPECT_TRUE(game.Await([&] { return products->HasStoreReadyProducts(); }));
    });
    Files::Write(folder / "phone/store.json", R"({"next": ["restart"]})");
    On("phone", [&](QuietGame& game) {
        const auto products = game.Get<InAppPurchase::IProducts>();
        EXPECT_TRUE(game.Await([&] { return products->HasStoreReadyProducts(); }));
        const auto status = std::make_shared<std::optional<InAppPurchase::PurchaseStatus>>();
        Pig(game).Purchase(ShopItemIdentifier::PiggyBankOpen, [=](auto answer) { *status = answer; });
        const auto message = [] { return UIViewManager::Instance().FindView<MessageBoxView>(); };
        ASSERT_TRUE(game.Await([&] { return message(); }));
        message()->Close(0);
        EXPECT_TRUE(game.Await([&] { return status->has_value(); }));
        EXPECT_NE(*status, InAppPurchase::PurchaseStatus::Succeeded);
        Pig(game).ClaimContent(false);  // it was due
        EXPECT_EQ(game.Coins(), before + 300);
    });
    On("phone", [&](QuietGame& game) {
        game.Await([&] { return Pig(game).Capacity() > 400; });
        EXPECT_EQ(game.Coins(), before + 600);
    });
}

// ---- The subscription

TEST_F(PropertyTest, SubscriptionGivesEachPresentOnce) {
    int before = 0;
    Begin([&](QuietGame& game) { game.Buy("vip"), before = game.Coins(); });
    OnBoth([](QuietGame& game) {
        game.Get<VipManager>()->ShowProgram();
        game.Frames(60);
        UIViewManager::Instance().FindView<VipProgramSubscriberView>()->Owner().Send("ButtonClaimClicked");
        game.Frames(60);
    });
    EXPECT_EQ(Amount(InventoryItem::Coin), before + 500);
}

TEST_F(PropertyTest, SubscriptionsThatWereBoughtOnTwoDevicesFollowEachOther) {
    Begin([](QuietGame&) {});
    OnBoth([](QuietGame& game) { game.Buy("vip"); });
    int days = 0;
    Meet([&](QuietGame& game) { days = game.Get<VipManager>()->GetDaysLeft(); });
    EXPECT_EQ(days, 60);
}

// ---- The file of a player who has played with an older version of the game

namespace {

// He has bought a subscription ten days ago and had its gifts for two, and stages of a season that lasts.
Json OlderSettings() {
    Json settings = Json::Parse(R"({
        "ac": {"cla": {}, "prg": {"Swaps25": 12}},
        "dq": {"cq": [{"cd": "12/25/2026 14:17", "ic": true, "s": false}], "mdq": 14, "sds": "12/25/2026 14:17",
               "qce": "12/26/2026 00:00", "qte": "12/27/2026 00:00"},
        "fmps": {"fid": {"season-pass": {"cdt": "SeasonPassTypeCustomData",
            "afid": [{"cdt": "SeasonPassInstanceCustomData", "ficd": {"ap": 300, "spp": true, "sv": 1},
                "fiad": {"ast": 1798208274, "afd": {"id": "spring", "type": "season-pass", "metaVersion": 7,
                    "startAt": 1798208212, "endAt": 4102444800,
                    "meta": {"seasonId": "spring", "rewards": [{"stage": 1, "points": 0}, {"stage": 2, "points": 50}]}}}}],
            "fhpsb": {"sv": 1, "tickets": {"a7648cc9": {"points": 0, "season": "spring",
                                                        "product": "com.vantrelgames.dabbleroo.iap.seasonpassplus"}}}}}},
        "in": {"it": {"BonusDrop": 4, "BoosterShield": 7, "Coin": 770, "Life": 5, "TicketBronze": 3},
               "paid": {"c7611786": {"Coin": 500}},
               "presents": [{"id": "hunt-1", "it": {"Coin": 50}}]},
        "le": {"levels": {"0_0": {"points": 100, "stars": 3}, "0_1": {"points": 100, "stars": 2}}, "map": 2},
        "pb": {"sl": 1, "nf": 10, "cc": 300, "ca": 600, "ts": true, "lu": false}})");
    const int today = DateHelper::GetDayId();
    settings.Set("vi", JsonTable{{"sdi", today - 10}, {"lcrdi", today - 8}, {"srp", false}});
    return settings;
}

std::map<std::string, int> PropertyOf(QuietGame& game) {
    const auto inventory = game.Get<IInventoryManager>();
    const auto vip = game.Get<VipManager>();
    const auto achievements = game.Get<IAchievementsManager>();
    return {{"coins", game.Coins()},
            {"umbrellas", inventory->GetAmount(InventoryItem::BoosterShield)},
            {"cookies", inventory->GetAmount(InventoryItem::BonusDrop)},
            {"tickets", inventory->GetAmount(InventoryItem::TicketBronze)},
            {"presents", inventory->HadPresent("hunt-1")},
            {"pig", Pig(game).CollectedCoins()},
            {"pig's room", Pig(game).Capacity()},
            {"days", vip->GetDaysLeft()},
            {"gifts", vip->GetNumberOfPendingBonuses()},
            {"swaps", achievements->GetAchievementProgress(*achievements->GetMetaData("Swaps25"))},
            {"quests", game.Get<DailyQuest>()->CurrentQuestIndex()},
            {"season", game.Get<SeasonPassProgression>()->GetPoints()},
            {"pass", game.Get<SeasonPassProgression>()->HasPurchasedSeasonPass()},
            {"level", game.Get<IMainProgression>()->GetFarthestUnlockedLevelHumanNumber()}};
}

}  // namespace

TEST_F(PropertyTest, StaysWhenTheGameIsNewer) {
    const UserSettingsDTO older{.privateSettings = OlderSettings(), .publicSettings = JsonTable()};
    std::map<std::string, int> owned{{"coins", 770},  {"umbrellas", 7}, {"cookies", 4},      {"tickets", 3},
                                     {"presents", 1}, {"pig", 300},     {"pig's room", 600}, {"days", 28},
                                     {"gifts", 8},    {"swaps", 12},    {"quests", 1},       {"season", 300},
                                     {"pass", 1},     {"level", 3}};
    const auto store = [] -> UserSettingsManager& { return UserSettingsManager::Instance(); };
    for (const char* device : {"phone", "tablet"}) {
        On(device, [&](QuietGame&) {
            store().SetSettings(older.privateSettings, older.publicSettings);
            store().SetCloudSettings(older);
        });
        for (int start = 0; start < 2; ++start)
            On(device, [&](QuietGame& game) { EXPECT_EQ(PropertyOf(game), owned) << device; });
    }
    // Each goes on from there, and then hears of the other, which may still have the older version.
    UserSettingsDTO tablet;
    On("tablet", [&](QuietGame& game) {
        Pig(game).AddCoins(20);
        game.Get<VipManager>()->GivePendingBonus();
        owned["coins"] = game.Coins();
        owned["umbrellas"] = game.Get<IInventoryManager>()->GetAmount(InventoryItem::BoosterShield);
        tablet = store().GetLocalDocument();
    });
    UserSettingsDTO olderTablet{.privateSettings = OlderSettings(), .publicSettings = JsonTable()};
    olderTablet.privateSettings["pb"].AsTable()->operator[]("cc") = 320;
    olderTablet.privateSettings["vi"].AsTable()->operator[]("lcrdi") = DateHelper::GetDayId();
    olderTablet.privateSettings["in"]["it"].AsTable()->operator[]("BoosterShield") = owned["umbrellas"];
    olderTablet.privateSettings["in"]["it"].AsTable()->operator[]("Coin") = owned["coins"];
    owned["pig"] = 325, owned["days"] = 20, owned["gifts"] = 0;
    for (const UserSettingsDTO& newest : {tablet, olderTablet}) {
        On("phone", [&](QuietGame& game) {
            store().SetSettings(older.privateSettings, older.publicSettings);
            store().SetCloudSettings(older);
            Pig(game).AddCoins(5);
            EXPECT_EQ(store().MergeLocalWithData(newest), "");
            store().settingsSynced.Raise();
            EXPECT_EQ(PropertyOf(game), owned);
        });
    }
    // The older version writes its own count of the piggy bank again, with what it has gathered since. After the
    // bank was opened it begins anew.
    On("phone", [&](QuietGame& game) {
        for (const auto& [there, here] : {std::pair{320, 325}, {330, 335}, {330, 335}, {10, 345}, {15, 350}}) {
            store().SetCloudSettings(store().GetLocalDocument());  // the phone has sent
            UserSettingsDTO newest = store().GetLocalDocument();
            newest.privateSettings = Json::Parse(newest.privateSettings.Write());
            newest.privateSettings["pb"].AsTable()->operator[]("cc") = there;
            EXPECT_EQ(store().MergeLocalWithData(newest), "");
            EXPECT_EQ(Pig(game).CollectedCoins(), here);
        }
    });
}

// ---- Presents with an id

TEST_F(PropertyTest, PresentIsHadOnceAlsoWhenEachDeviceHasDrawnAnotherOne) {
    int before = 0, shields = 0;
    Begin([&](QuietGame& game) {
        before = game.Coins();
        shields = game.Get<IInventoryManager>()->GetAmount(InventoryItem::BoosterShield);
    });
    On("phone", [](QuietGame& game) {
        game.Get<IInventoryManager>()->AddPresent("slides-1/7", {{InventoryItem::Coin, 50}}, "chest");
    });
    On("tablet", [](QuietGame& game) {
        game.Get<IInventoryManager>()->AddPresent("slides-1/7", {{InventoryItem::BoosterShield, 1}}, "chest");
    });
    const int coins = Amount(InventoryItem::Coin) - before;
    EXPECT_EQ((coins > 0) + (Amount(InventoryItem::BoosterShield) > shields), 1);
}

// He solves it on the phone and closes the game at once. The tablet ends it, and both have heard of all else.
TEST_F(PropertyTest, PrizeThatWaitsIsHadAlsoWhenAnotherDeviceHasEndedItsEvent) {
    const auto look = [](QuietGame& game) {
        return game.Get<IFeatureManager>()->GetFeatureHandler<FindTheDifferenceManager>();
    };
    int before = 0;
    Begin([&](QuietGame& game) {
        game.Await([&] { return look(game)->Start(); });
        before = game.Coins();
    });
    On("phone", [&](QuietGame& game) { look(game)->Complete(look(game)->RunningId()); });
    On("tablet", [&](QuietGame& game) { look(game)->End(); });
    EXPECT_EQ(Amount(InventoryItem::Coin), before + 50);
}

// The wheel is due on both.
TEST_F(PropertyTest, WheelOfSlidesAndLaddersBringsOneItem) {
    Files::Write(folder / "peer/features.json",
                 R"([{"id": "slides", "type": "slides-and-ladders", "startsIn": -60, "metaVersion": 1, "meta": {}}])");
    const auto slides = [](QuietGame& game) {
        const auto features = game.Get<IFeatureManager>();
        const auto handler = features->GetFeatureHandler<SlidesAndLaddersHandler>();
        EXPECT_TRUE(game.Await([&] {
            game.Get<ICloudSynchronizableDataDistributor>()->Deliver();
            return features->HasActiveFeature(*handler) || features->GetAvailableFeature(*handler);
        }));
        return handler;
    };
    Begin([&](QuietGame& game) {
        slides(game)->Start();
        // As after a level, when the player may spin again.
        slides(game)->GetFeatureInstanceCustomData()->NumberOfCurrentWheelSpins = 0;
        game.Get<IFeatureManager>()->Save();
    });
    const auto count = [](const QuietGame& game) {
        int sum = 0;
        for (const WheelSlot& slot : SlidesAndLaddersSetup::Instance().wheelSlots)
            if (slot.IsReward()) sum += game.Get<IInventoryManager>()->GetAmount(slot.item);
        return sum;
    };
    int before = 0, after = 0, seed = 0;
    OnBoth([&](QuietGame& game) {
        before = count(game);
        SlidesAndLaddersInstanceCustomData& record = *slides(game)->GetFeatureInstanceCustomData();
        const auto due = record;
        bool isItem = false;
        while (!isItem && seed < 100) {  // the other one stops elsewhere
            record = due;
            GlobalRandom::Seed(++seed);
            const auto spin = slides(game)->SpinWheel();
            ASSERT_TRUE(spin);
            isItem = spin->slot.IsReward();
        }
        EXPECT_EQ(count(game), before + 1);
    });
    Meet([&](QuietGame& game) { after = count(game); });
    EXPECT_EQ(after, before + 1);
}

// The player joins on both devices in the same minute.
TEST_F(PropertyTest, SeatOfATournamentCostsOneTicket) {
    Files::Write(folder / "peer/tournament.json", R"({"endsIn": 600})");
    Begin([](QuietGame& game) { game.Get<IInventoryManager>()->SetAmount(InventoryItem::TicketBronze, 3, {}); });
    for (const char* device : {"phone", "tablet"}) {
        QuietGame game = Start(device, "Ida Holm");
        game.Await([&] { return game.Get<PresentPlayer>()->IsUpToDate(); });
        if (device == std::string("tablet")) game.Get<IInventoryManager>()->AddCoins(1, "test");
        const EnumeratorResult<int> code;
        game.Run(game.Get<Tournament>()->Cloud().Join(TournamentRank::Bronze, code));
        EXPECT_EQ(game.Get<IInventoryManager>()->GetAmount(InventoryItem::TicketBronze), 2) << device;
        game.Kill();
    }
    EXPECT_EQ(Amount(InventoryItem::TicketBronze), 2);
}

TEST_F(PropertyTest, FirstTicketsAreGivenOnce) {
    int before = 0;
    Begin([&](QuietGame& game) { before = game.Get<Tournament>()->GetTicketsForRank(TournamentRank::Bronze); });
    OnBoth([](QuietGame& game) { game.Get<Tournament>()->Announce(3); });
    EXPECT_EQ(Amount(InventoryItem::TicketBronze), before + 3);
}

TEST_F(PropertyTest, FortuneCookiesBringOnePrize) {
    Begin([](QuietGame& game) { game.Get<IInventoryManager>()->SetAmount(InventoryItem::BonusDrop, 10, {}); });
    InventoryItem prize;
    int after = 0;
    OnBoth([&](QuietGame& game) {
        GlobalRandom::Seed(1);
        prize = game.Get<BonusDropManager>()->ClaimPrize()->ItemId;
        after = game.Get<IInventoryManager>()->GetAmount(prize);
        game.Get<BonusDropManager>()->CollectDrop();
    });
    EXPECT_EQ(Amount(prize), after);
    EXPECT_EQ(Amount(InventoryItem::BonusDrop), 2);
}

// Both devices begin the quest anew, a day apart.
TEST_F(PropertyTest, DailyQuestGivesItsFirstPresentOnce) {
    int before = 0;
    Begin([&](QuietGame& game) { before = game.Coins(); });
    OnBoth([](QuietGame& game) {
        const auto quest = game.Get<DailyQuest>();
        quest->StartChallenge();
        quest->SubmitCurrentDailyQuestCompletion(0);
        EXPECT_EQ(quest->ConsumePendingReward(), 0);
        SystemClock::LetPass(std::chrono::hours(24));
    });
    SystemClock::LetPass(-std::chrono::hours(48));
    EXPECT_EQ(Amount(InventoryItem::Coin), before + 20);
}

// ---- What comes back by itself, and what is counted

TEST_F(PropertyTest, TournamentLivesComeBackOnce) {
    Begin([](QuietGame&) {});
    On("phone",
       [](QuietGame& game) { game.Get<IInventoryManager>()->SetAmount(InventoryItem::TournamentLife, 2, {}); });
    ASSERT_EQ(Amount(InventoryItem::TournamentLife), 2);
    SystemClock::LetPass(std::chrono::hours(5));
    int coins = 0;
    OnBoth([&](QuietGame& game) {
        EXPECT_TRUE(game.Await([&] { return game.Get<Tournament>()->Lives() == 5; }));
        coins = game.Coins();
        game.Get<IInventoryManager>()->AddCoins(1, "test");
    });
    EXPECT_EQ(Amount(InventoryItem::Coin), coins + 2);
    EXPECT_EQ(Amount(InventoryItem::TournamentLife), 5);
}

TEST_F(PropertyTest, AchievementsCountWhatWasDoneOnBothDevices) {
    const auto swaps = [](QuietGame& game, int times) {
        while (times-- > 0) game.Get<IAchievementsManager>()->HandleGameEvent({GameEventType::SwappedQueue});
        game.Get<IUserSettings>()->SaveLocalSettings();
    };
    Begin([&](QuietGame& game) { swaps(game, 4); });
    OnBoth([&](QuietGame& game) { swaps(game, 10); });
    int progress = 0;
    Meet([&](QuietGame& game) {
        const auto achievements = game.Get<IAchievementsManager>();
        progress = achievements->GetAchievementProgress(*achievements->GetMetaData("Swaps25"));
    });
    EXPECT_EQ(progress, 24);
}

// ---- The season

TEST_F(PropertyTest, SeasonKeepsTheStagesThatWerePaidFor) {
    PlanSeason(*this, "spring");
    Begin(BeginSeason);
    int paid = 0;
    On("phone", [&](QuietGame& game) {
        game.Buy("seasonpassplus");
        paid = game.Get<SeasonPassProgression>()->GetPoints();
        EXPECT_GT(paid, 0);
    });
    On("tablet", [&](QuietGame& game) { game.Get<SeasonPassProgression>()->OnPointsAdded(100); });
    int points = 0;
    Meet([&](QuietGame& game) { points = game.Get<SeasonPassProgression>()->GetPoints(); });
    EXPECT_EQ(points, paid + 100);
}

// ---- Letters and links

TEST_F(PropertyTest, GiftOfALetterIsHadOnceWhenOneDeviceWasKilledBeforeItWasHeard) {
    const std::string claim = "/game/v1/user-support-conversations/claim-attachments";
    const auto load = [](QuietGame& game) {
        EXPECT_TRUE(game.Await([&] { return game.Get<IAccount>()->HasValidCloudDevice(); }));
        game.SignIn();
        game.Synchronize();
        game.Run(game.Get<UserSupport::SupportServices>()->requests->LoadMessages({}));
    };
    const auto ask = [](QuietGame& game) {
        const auto services = game.Get<UserSupport::SupportServices>();
        return services->requests->Claim(services->conversations->GetMessagesWithGifts(), {});
    };
    Begin([](QuietGame&) {});
    int before = 0;
    {
        QuietGame phone = Start("phone", "Ida Holm");
        Files::Write(folder / "peer/support.json",
                     R"([{"body": "Ahoy!", "attachments": [{"name": "Coin", "amount": 100}]}])");
        load(phone);
        before = phone.Coins();
        peer->ForgetRequests();
        peer->Provoke({.path = claim, .isServed = false, .ending = Trouble::Ending::Held});
        const auto claiming = Fiber::Run(ask(phone));
        EXPECT_TRUE(phone.Await([&] { return std::ranges::count(peer->Paths(), claim); }));
        phone.Kill();
        claiming->Terminate();
        peer->Release();
    }
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        load(tablet);
        tablet.Run(ask(tablet));
        EXPECT_EQ(tablet.Coins(), before + 100);
        tablet.Synchronize();
    }
    {
        QuietGame phone = Start("phone", "Ida Holm");
        load(phone);
    }
    EXPECT_EQ(Amount(InventoryItem::Coin), before + 100);
}

TEST_F(PropertyTest, PresentBehindALinkIsForOneOfTwoPlayersOfADevice) {
    Files::Write(folder / "peer/gifts.json", R"({"summer": {"network": "mail", "prizes": [
        {"name": "Inventory", "gameEnum": "Coin", "amount": 100}]}})");
    const auto take = [&](const std::string& person) {
        const EnumeratorResult<ClaimOutcome> outcome;
        Play(person, [&](QuietGame& game) {
            const auto links = game.Get<EngagementRewards>();
            const EnumeratorResult<EngagementReward> reward;
            game.Run(links->GetReward("summer", reward));
            game.Run(links->ConsumeReward("summer", reward.value, outcome));
        });
        return outcome.value == ClaimOutcome::IsHis;
    };
    peer->Provoke({.path = "/game/v1/engagement-reward/claim", .isServed = false, .ending = Trouble::Ending::Cut});
    EXPECT_FALSE(take("Ben Carter"));
    EXPECT_TRUE(take("Ida Holm"));
    EXPECT_FALSE(take("Ben Carter"));
}

// ---- Another player on the same device

TEST_F(PropertyTest, WhatWasPaidForStaysWithWhoHasPaid) {
    int before = 0;
    const auto play = [&](const std::string& person, const Deed& deed) {
        QuietGame game = Start("phone", person);
        EXPECT_TRUE(game.Await([&] { return game.Get<IAccount>()->HasValidCloudDevice(); }));
        game.SignIn();
        game.Synchronize();
        deed(game);
        game.Synchronize();
        game.SignOut();
    };
    play("Ben Carter", [&](QuietGame& game) {
        before = game.Coins();
        game.Buy("coinpack1");
        game.Buy("vip");
    });
    play("Ida Holm", [&](QuietGame& game) {
        EXPECT_EQ(game.Coins(), before);
        EXPECT_FALSE(game.Get<VipManager>()->UserIsVip());
        EXPECT_FALSE(game.Get<InAppPurchase::IUser>()->IsPayingUser()) << "she would never see an advertisement";
    });
}

// Ben comes back to the game before the store has answered. When the store reports his payment, another player is using
// the device.
TEST_F(PropertyTest, LatePaymentIsForWhoHasPaidAlsoWhenAnotherPlaysMeanwhile) {
    int before = 0;
    Files::Write(folder / "phone/store.json", R"({"next": ["restart"]})");
    Play("Ben Carter", [&](QuietGame& game) {
        before = game.Coins();
        game.Buy("coinpack1", InAppPurchase::PurchaseStatus::Deferred);
    });
    const auto look = [&](const std::string& person, int coins) {
        Play(person, [&](QuietGame& game) {
            const auto products = game.Get<InAppPurchase::IProducts>();
            EXPECT_TRUE(game.Await([&] { return products->HasStoreReadyProducts(); }));
            game.Frames(200);
            EXPECT_EQ(game.Coins(), coins) << person;
        });
    };
    for (int visit = 0; visit < 2; ++visit) {
        look("Ida Holm", before);
        look("Ben Carter", before + 500);
    }
}

// ---- Offers

TEST_F(PropertyTest, OfferThatCostsNothingIsTakenOnce) {
    for (const Json& offer : *Json::Parse(*Files::Read("assets/Resources/Gallery/SpecialOffers.json")).AsList())
        if (offer["id"] == Json("harbour-gift"))  // 50 coins
            Files::Write(folder / "peer/features.json", Json(Json::List{offer}).Write());
    int before = 0;
    Begin([&](QuietGame& game) {
        before = game.Coins();
        game.AskForEvents();
        const auto offers = game.Get<SpecialOffers>();
        offers->activation->EnsureOfferIsActivated(offers->availableOffers->GetAllOffers().at(0));
    });
    OnBoth([&](QuietGame& game) {
        const auto offer = game.Get<SpecialOffers>()->availableOffers->GetAllOffers().at(0);
        const auto shop = game.Get<ShopItemPurchasing::IShop>();
        EXPECT_TRUE(shop->Purchase({.gameItems = offer.GetRewardsAsGameItems()}, "specialOffer",
                                   [&] { shop->DistributeCompletedPurchases(); }));
        EXPECT_EQ(game.Coins(), before + 50);
    });
    EXPECT_EQ(Amount(InventoryItem::Coin), before + 50);
}
