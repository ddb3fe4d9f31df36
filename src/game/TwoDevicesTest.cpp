// One player with two devices, who plays on both in turn, with and without a connection.
#include <algorithm>
#include <set>

#include "base/Log.h"
#include "base/SystemClock.h"
#include "boot/RequestSwitch.h"
#include "cloud/sync/UserSettingsManager.h"
#include "game/MonthTest.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/mapevents/LevelRush.h"
#include "liveops/mapevents/ReengagementReward.h"
#include "liveops/mapevents/comeback/ReengagementViews.h"
#include "liveops/offers/PiggyBankManager.h"
#include "lobby/level/QXDLevelStartView.h"
#include "map/MainMapFlow.h"
#include "map/SagaMapView.h"
#include "map/hud/MainMapButtonsView.h"
#include "peer/services/People.h"
#include "platform/MapNews.h"
#include "platform/SystemInfo.h"
#include "shop/ShopViewHelper.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

struct TwoDevices : OnlineTest {
    // Starts the game on a device, where Ida earns coins, or spends them. Gives how many she has in the end.
    int Play(const std::string& device, int coins, bool isOnline) {
        QuietGame game = Start(device, isOnline ? "Ida Holm" : "");
        game.Get<IInventoryManager>()->ChangeAmount({InventoryItem::Coin, coins, "test"});
        if (levelsWon > 0) game.Get<IMainProgression>()->Developer_CompleteLevels(levelsWon - 1, 3, false);
        if (isOnline) {
            game.SignIn();
            const auto account = game.Get<IAccount>();
            users.insert(account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : "nobody");
            game.Synchronize();
        }
        return game.Coins();
    }

    // Ben begins a game of his own on another device. Returns how many coins he has.
    int LetBenPlay() {
        QuietGame computer = Start("computer", "Ben Carter");
        computer.SignIn();
        computer.Synchronize();
        return computer.Coins();
    }

    // Another person has played on the phone. Now this one signs in there, takes his account's game, and starts it.
    // Returns how many coins he has.
    int Return(const std::string& person, std::chrono::minutes reading = {}) {
        {
            QuietGame phone = Start("phone", person);
            phone.TakeOwnGame();
            SystemClock::LetPass(reading);  // the message that his game is here
            phone.Frames(3);
        }
        QuietGame phone = Start("phone", person);
        phone.Synchronize();
        return phone.Coins();
    }

    // As after a backup of the backend has been restored that is older than Ida's registration.
    void ForgetIda() const {
        peer->Edit([](Json& kept) { kept["users"].AsTable()->Erase(UserIdOf(kept, *FindPerson("Ida Holm"))); });
    }

    int levelsWon = 0;            // by Ida meanwhile
    std::set<std::string> users;  // as the backend knew who played
};

}  // namespace

TEST_F(TwoDevices, EndWithTheSamePlayer) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    EXPECT_EQ(Play("tablet", 0, true), first);
    EXPECT_EQ(Play("phone", 50, false), first + 50);
    EXPECT_EQ(Play("tablet", -30, false), first - 30);
    EXPECT_EQ(Play("phone", 0, true), first + 50);
    EXPECT_EQ(Play("tablet", 0, true), first + 20);
    EXPECT_EQ(Play("phone", 0, true), first + 20);

    // The backend stores the change, but its answer never arrives.
    peer->Provoke({.path = "/game/v2/user-settings/patch", .times = 3, .ending = Trouble::Ending::Cut});
    Play("phone", -20, true);
    EXPECT_EQ(Play("tablet", 5, true), first + 5);
    EXPECT_EQ(Play("phone", 0, true), first + 5);
    EXPECT_EQ(Play("tablet", 0, true), first + 5);
    EXPECT_EQ(users.size(), 1u);
}

TEST_F(TwoDevices, HaveAPrizeOnceThatBothGaveWithoutAConnection) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    EXPECT_EQ(Play("tablet", 0, true), first);
    for (const char* device : {"phone", "tablet"}) {
        const QuietGame game = Start(device);
        InventoryManager::Instance().AddPresent("hunt-1", {{InventoryItem::Coin, 50}}, "TreasureHuntReward");
        EXPECT_EQ(game.Coins(), first + 50);
    }
    for (const char* device : {"phone", "tablet", "phone"}) EXPECT_EQ(Play(device, 0, true), first + 50) << device;
}

// Each device begins it by itself, at the same level, a second apart.
TEST_F(TwoDevices, HaveThePresentsOfTheGamesOwnLevelRushOnce) {
    const Log::Capture log;
    levelsWon = 21;
    const int first = Play("phone", 100, true);
    EXPECT_EQ(Play("tablet", 0, true), first);
    int won = 0;
    for (const char* device : {"phone", "tablet"}) {
        const QuietGame game = Start(device);
        const auto progression = game.Get<IMainProgression>();
        const auto rush = game.Get<LevelRush>();
        progression->Developer_CompleteLevels(21, 3, false);
        rush->Activate(true);
        progression->Developer_CompleteLevels(31, 3, false);
        while (rush->Claim()) {
        }
        won = game.Coins() - first;
        EXPECT_GT(won, 0);
        SystemClock::LetPass(std::chrono::seconds(1));
    }
    levelsWon = 0;
    for (const char* device : {"phone", "tablet", "phone"}) EXPECT_EQ(Play(device, 0, true), first + won) << device;
}

// The player uses his phone daily and the tablet rarely, and the backend answers slowly.
TEST_F(TwoDevices, WelcomeNobodyBackWhoPlaysDaily) {
    const Log::Capture log;
    const auto visitOf = [](const QuietGame& game) -> DateTime& {
        return game.Get<IUserSettings>()->GetSettings<ReengagementRewardManager::PersistableState>().LastDateVisitedMap;
    };
    for (const char* device : {"phone", "tablet", "phone"}) {
        SystemClock::LetPass(std::chrono::seconds(2));  // dates are stored in whole seconds
        QuietGame game = Start(device, "Ida Holm");
        visitOf(game) = DateTime::UtcNow() - TimeSpan::FromDays(4);
        game.SignIn();
        if (device == std::string("phone")) visitOf(game) = DateTime::UtcNow();
        game.Synchronize();
    }
    for (const char* path : {"/game/v2/user-settings/patch", "/game/v1/user-settings/get"})
        peer->Provoke({.path = path, .ending = Trouble::Ending::Held});
    QuietGame tablet = Start("tablet", "Ida Holm");
    const auto comeback = tablet.Get<ReengagementRewardManager>();
    const auto player = tablet.Get<PresentPlayer>();
    visitOf(tablet) = DateTime::UtcNow() - TimeSpan::FromDays(4);
    EXPECT_FALSE(comeback->VisitMap());
    EXPECT_TRUE(tablet.Await([&] {
        peer->Release();
        return player->IsUpToDate();
    }));
    EXPECT_FALSE(comeback->VisitMap());
    EXPECT_LT((DateTime::UtcNow() - visitOf(tablet)).TotalDays(), 1);

    // Now he returns to the tablet's game, which was minimised for days. The connection is bad: he hears what time it
    // is, and not where he has played.
    for (const char* path : {"/game/v2/user-settings/patch", "/game/v1/user-settings/get"})
        peer->Provoke({.path = path, .times = -1, .isServed = false, .ending = Trouble::Ending::Cut});
    visitOf(tablet) = DateTime::UtcNow() - TimeSpan::FromDays(4);
    DeviceFacts facts = SystemInfoHelper::Facts();
    facts.locale = "de_DE";  // so the device registers anew first
    SystemInfoHelper::SetFacts(facts);
    ActivityManager::Resume();
    const auto features = tablet.Get<IFeatureManager>();
    EXPECT_FALSE(features->IsDeviceTimeRight());
    EXPECT_TRUE(tablet.Await([&] { return features->IsDeviceTimeRight(); }));
    tablet.Run(tablet.Get<IUserSettings>()->SyncUserSettingsAndWaitForFinish());
    EXPECT_FALSE(comeback->VisitMap());
}

// She plays on the computer of her family and signs out there, which ends the session on her tablet, too.
TEST_F(TwoDevices, HearOfEachOtherBeforeAnEndedSessionIsForgotten) {
    const Log::Capture log;
    const auto visit = [](QuietGame& game) {
        EXPECT_TRUE(game.Await([&] { return game.Get<IFeatureManager>()->IsDeviceTimeRight(); }));
        return game.Get<ReengagementRewardManager>()->VisitMap();
    };
    int coins = 0;
    for (const char* device : {"tablet", "computer", "computer"}) {
        QuietGame game = Start(device, "Ida Holm");
        game.SignIn();
        game.Synchronize();
        EXPECT_FALSE(visit(game));
        game.Get<IInventoryManager>()->ChangeAmount({InventoryItem::Coin, 10, "test"});
        coins = game.Coins();
        if (device == std::string("tablet"))
            game.Synchronize();
        else
            game.SignOut();
        SystemClock::LetPass(std::chrono::hours(48));
    }
    QuietGame tablet = Start("tablet", "Ida Holm");
    EXPECT_TRUE(tablet.Await([&] { return !tablet.Get<IAccount>()->HasValidCloudUser(); }));
    EXPECT_FALSE(visit(tablet));
    EXPECT_EQ(tablet.Coins(), coins);

    SystemClock::LetPass(std::chrono::hours(96));
    tablet.Synchronize();
    EXPECT_TRUE(visit(tablet)) << "she plays on without signing in, and was away";
}

TEST_F(TwoDevices, GiveAWelcomeOnceThoughBothShowIt) {
    QuietGame tablet = Start("tablet", "Ida Holm");
    DateTime& visit =
        tablet.Get<IUserSettings>()->GetSettings<ReengagementRewardManager::PersistableState>().LastDateVisitedMap;
    for (const bool wasPhoneQuicker : {true, false}) {
        visit = DateTime::UtcNow() - TimeSpan::FromDays(4);
        const int coins = tablet.Coins();
        const auto welcome = Fiber::Run(tablet.Get<ReengagementRewardManager>()->Welcome());
        UIView* const view = UIViewManager::Instance().FindView<ReengagementRewardsView>();
        ASSERT_TRUE(view);
        if (wasPhoneQuicker) visit = DateTime::UtcNow();
        view->Close(0);
        tablet.Frames(60);
        EXPECT_EQ(tablet.Coins() > coins, !wasPhoneQuicker);
    }
}

// The backend doesn't know her yet when she signs in, and hears of her while she looks at the map.
TEST_F(TwoDevices, HearOfEachOtherWhenThePlayerIsRegisteredLate) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    const EnumeratorResult<SignInOutcome> outcome;
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        peer->Provoke(Trouble::Refusal("/users/v4/create-or-update", -1));
        tablet.Run(tablet.Get<IAccount>()->DoLogin("facebook", outcome));
        EXPECT_EQ(outcome.value, SignInOutcome::Failed);
    }
    peer->Provoke({.path = "/users/v4/create-or-update", .ending = Trouble::Ending::Held});
    MapGame tablet = Start<MapGame>("tablet", "Ida Holm");
    EXPECT_TRUE(tablet.Play("await MainMapButtonsView\nseconds 1"));
    peer->Release();
    EXPECT_TRUE(tablet.Await([&] { return tablet.Get<IAccount>()->HasValidCloudUser(); }));
    EXPECT_TRUE(tablet.Await([&] { return tablet.Get<PresentPlayer>()->IsUpToDate(); }));
    EXPECT_EQ(tablet.Coins(), first);
}

// He opens his piggy bank, first on his way to the next level, and leaves the game before he comes to the map again.
TEST_F(TwoDevices, HearOfWhatWasHadOnTheMap) {
    const Log::Capture log;
    struct WonLevel final : IFlow, INextMapDot {
        Routine Run() override { return {}; }
        int NextDotIndexToOpen() const override { return 1; }
    };
    for (const bool goesOn : {true, false}) {
        int coins = 0;
        {
            MapGame tablet(folder / "tablet", ConstantsOf("Ida Holm"), {270, 480});
            const auto isTold = [] { return !UserSettingsManager::Instance().AnyLocalChanges(); };
            const auto bank = tablet.Get<PiggyBankManager>();
            tablet.SignIn();
            tablet.Get<MapNews>()->Invites();  // nothing else does so today
            CompleteLevelsBefore(bank->Config()->LevelRequired);
            UIViewManager::Instance().onFadedToBlack.Raise();
            bank->TutorialShown();
            BusyMonth::Return(tablet);
            BusyMonth::CloseAll(tablet);
            bank->AddCoins(40);
            coins = tablet.Coins() + 40;
            CompleteLevelsBefore(bank->GetNextFreeOpenLevelHumanNumber());
            goesOn ? tablet.Get<IFlowStack>()->Push(std::make_shared<WonLevel>()) : BusyMonth::Return(tablet);
            EXPECT_TRUE(tablet.Play("await PiggyBankView\nseconds 1"));
            tablet.Run(tablet.Get<IUserSettings>()->SyncUserSettingsAndWaitForFinish());
            EXPECT_TRUE(tablet.Await(isTold));
            EXPECT_TRUE(tablet.Play(R"(tap PiggyBankView/Open
await PiggyBankOfferView
seconds 1
key back
seconds 2)"));
            EXPECT_EQ(UIViewManager::Instance().FindView<QXDLevelStartView>() != nullptr, goesOn);
            EXPECT_TRUE(tablet.Await(isTold));
        }
        EXPECT_EQ(Play("phone", 0, true), coins);
    }
}

// Neither device hears of the other before both have welcomed the player.
TEST_F(TwoDevices, WelcomeThePlayerBackOnce) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    const DateTime visit = DateTime::UtcNow() - TimeSpan::FromDays(4);
    for (const char* device : {"phone", "tablet"}) {
        QuietGame game = Start(device, "Ida Holm");
        game.SignIn();
        game.Get<IUserSettings>()->GetSettings<ReengagementRewardManager::PersistableState>().LastDateVisitedMap =
            visit;
        game.Get<IUserSettings>()->SaveLocalSettings();
        game.Synchronize();
    }
    int welcomed = 0;
    for (const char* device : {"phone", "tablet"}) {
        QuietGame game = Start(device);
        const auto comeback = game.Get<ReengagementRewardManager>();
        EXPECT_TRUE(game.Await([&] { return comeback->VisitMap(); })) << device;
        comeback->Give();
        welcomed = game.Coins();
        EXPECT_GT(welcomed, first);
    }
    for (const char* device : {"phone", "tablet", "phone"}) EXPECT_EQ(Play(device, 0, true), welcomed) << device;
}

// When the new game is joined with the account's, its first presents don't count twice, but everything that was paid
// for is kept.
TEST_F(TwoDevices, KeepWhatWasPaidForBeforeSigningIn) {
    const Log::Capture log;
    const int first = Play("phone", 800, true);
    int bought = 0;
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        const int before = tablet.Coins();
        tablet.Buy("coinpack1");
        bought = tablet.Coins() - before;
        EXPECT_GT(bought, 0);
        tablet.Kill();
    }
    EXPECT_EQ(Play("tablet", 0, true), first + bought);
    EXPECT_EQ(Play("phone", 0, true), first + bought);
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignOut();
    }
    EXPECT_EQ(Play("phone", 0, true), first + bought);
}

TEST_F(TwoDevices, CountWhatWasDoneWhileNobodyWasSignedIn) {
    const Log::Capture log;
    const int first = Play("phone", 500, true);
    EXPECT_EQ(Play("tablet", 0, true), first);
    for (const char* device : {"phone", "tablet"}) Start(device, "Ida Holm").SignOut();
    EXPECT_EQ(Play("phone", 200, true), first + 200);
    EXPECT_EQ(Play("tablet", -100, true), first + 100);
    EXPECT_EQ(Play("phone", 0, true), first + 100);
}

TEST_F(TwoDevices, KeepForEachPlayerWhatHeHasPaidFor) {
    const Log::Capture log;
    const int bens = LetBenPlay();
    int bought = 0;
    const int idas = Play("phone", 100, true);
    for (const bool isForgotten : {false, true}) {
        {
            QuietGame phone = Start("phone", "Ida Holm");
            phone.SignOut();
            const int before = phone.Coins();
            phone.Buy("coinpack1");
            EXPECT_GT(phone.Coins(), before);
            bought += phone.Coins() - before;
        }
        EXPECT_EQ(Return("Ben Carter"), bens);
        if (isForgotten) ForgetIda();
        EXPECT_EQ(Return("Ida Holm"), idas + bought);
    }
    EXPECT_EQ(Return("Ben Carter"), bens);
    ForgetIda();
    EXPECT_EQ(Return("Ida Holm"), idas + bought) << "though the backend had known all of it";
}

// Another player deletes his account on her phone while what she has bought there waits for her.
TEST_F(TwoDevices, KeepWhatWasPaidForWhenThePlayerBetweenDeletesHisAccount) {
    const Log::Capture log;
    const int bens = LetBenPlay();
    const int idas = Play("phone", 100, true);
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignOut();
        phone.Buy("coinpack1");
    }
    EXPECT_EQ(Return("Ben Carter"), bens);
    {
        QuietGame phone = Start("phone", "Ben Carter");
        phone.Run(phone.Get<IAccount>()->DeleteUser({}));
    }
    for (const int coins : {0, -50}) Play("tablet", coins, true);
    EXPECT_EQ(Return("Ida Holm"), idas + 450);
}

TEST_F(TwoDevices, RefillTheLivesOfWhoIsAway) {
    const Log::Capture log;
    LetBenPlay();
    Play("phone", 0, true);
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.Get<IInventoryManager>()->SetAmount(InventoryItem::Life, 0, "test");
    }
    Return("Ben Carter", std::chrono::hours(1));  // his are full
    SystemClock::LetPass(std::chrono::hours(12));
    Return("Ida Holm");
    QuietGame phone = Start("phone", "Ida Holm");
    EXPECT_GE(phone.Get<IInventoryManager>()->GetAmount(InventoryItem::Life), 5);
}

// She has played on her tablet for days when she comes back to the phone, where somebody else has played.
TEST_F(TwoDevices, TakeTheAccountsLivesBackToASharedOne) {
    const Log::Capture log;
    const auto setLives = [this](const char* device, int lives) {
        QuietGame game = Start(device, "Ida Holm");
        game.SignIn();
        game.Synchronize();
        game.Get<IInventoryManager>()->SetAmount(InventoryItem::Life, lives, "test");
        game.Synchronize();
    };
    LetBenPlay();
    setLives("phone", 6);
    Return("Ben Carter");
    setLives("tablet", 1);
    Return("Ida Holm");
    QuietGame phone = Start("phone", "Ida Holm");
    EXPECT_EQ(phone.Get<IInventoryManager>()->GetAmount(InventoryItem::Life), 1);
}

// The store tells of a payment only at the next start. Until then the player signs out, deletes her account or is
// followed by another one.
TEST_F(TwoDevices, GiveALatePaymentToWhoHasPaid) {
    const Log::Capture log;
    const int bens = LetBenPlay();
    const int first = Play("phone", 100, true);
    // Returns how many coins she had by then.
    const auto pay = [&](const std::function<void(QuietGame&)>& leave) {
        Files::Write(folder / "phone/store.json", R"({"next": ["restart"]})");
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignIn();
        phone.Buy("coinpack1", InAppPurchase::PurchaseStatus::Deferred);
        leave(phone);
        return phone.Coins();
    };
    const auto restart = [&](int coins) {
        for (int start = 0; start < 2; ++start) {
            QuietGame phone = Start("phone", "Ida Holm");
            phone.Await([&] { return phone.Coins() == coins; });
            phone.Frames(30);
            EXPECT_EQ(phone.Coins(), coins);
        }
    };
    EXPECT_EQ(pay([](QuietGame& phone) { phone.SignOut(); }), first);
    restart(first + 500);
    EXPECT_EQ(pay([](QuietGame& phone) { phone.Kill(); }), first + 500);
    EXPECT_EQ(Return("Ben Carter"), bens);
    EXPECT_EQ(Return("Ida Holm"), first + 1000);
    EXPECT_EQ(Return("Ben Carter"), bens);
    EXPECT_EQ(Return("Ida Holm"), first + 1000);
    // The backend forgets her, and registers her anew before she leaves.
    for (const int coins : {first + 1500, first + 2000}) {
        EXPECT_EQ(pay([&](QuietGame& phone) {
                      ForgetIda();
                      const std::string former = phone.Get<IAccount>()->GetCloudUser()->cloudId;
                      for (int i = 0; i < 2; ++i) phone.Synchronize();
                      EXPECT_NE(phone.Get<IAccount>()->GetCloudUser()->cloudId, former);
                  }),
                  coins - 500);
        EXPECT_EQ(Return("Ben Carter"), bens);
        EXPECT_EQ(Return("Ida Holm"), coins);
    }
    EXPECT_EQ(pay([](QuietGame& phone) { phone.Run(phone.Get<IAccount>()->DeleteUser({})); }), first + 2000);
    restart(first + 2500);
}

// She has minimised the game in a level, where nothing is heard of her other devices, and then buys coins to go on.
TEST_F(TwoDevices, GiveALatePaymentWhileALevelIsPlayed) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    Files::Write(folder / "phone/store.json", R"({"next": ["late 1"]})");
    {
        QuietGame phone = Start("phone", "Ida Holm");
        EXPECT_TRUE(phone.Await([&] { return phone.Get<PresentPlayer>()->IsUpToDate(); }));
        RequestSwitch::Block();
        ActivityManager::Resume();
        phone.Buy("coinpack1", InAppPurchase::PurchaseStatus::Deferred);
        EXPECT_TRUE(phone.Await([&] { return phone.Coins() == first + 500; }));
        RequestSwitch::Release();
        phone.Run(phone.Get<IUserSettings>()->SyncUserSettingsAndWaitForFinish());  // as the map comes
    }
    EXPECT_EQ(Play("tablet", 0, true), first + 500);
}

// The catalogue has changed when the payment arrives, and she has looked at a newer pack without buying it.
TEST_F(TwoDevices, GiveLateWhatWasSeenInTheShop) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    Files::Write(folder / "phone/store.json", R"({"next": ["restart", "cancel"]})");
    {
        QuietGame phone = Start("phone", "Ida Holm");
        const auto shop = ManagerRepository::Get<ShopSystem>();
        EXPECT_TRUE(phone.Await([&] { return shop->products->HasStoreReadyProducts(); }));
        ShopItem pack = *shop->shopManager->GetShopItem(ShopItemIdentifier("ShopItemCoinPack1"));
        for (const int coins : {700, 900}) {
            pack.Rewards = {{InventoryItem::Coin, coins}};
            const auto fiber = Fiber::Run(shop->Buy(pack, {}));
            EXPECT_TRUE(phone.Await([&] {
                if (auto* told = UIViewManager::Instance().FindView<MessageBoxView>()) told->Close(0);
                return fiber->IsTerminated();
            }));
        }
    }
    QuietGame phone = Start("phone", "Ida Holm");
    EXPECT_TRUE(phone.Await([&] { return phone.Coins() == first + 700; })) << phone.Coins() - first;
}

// Her next account begins with the game that the other device holds.
TEST_F(TwoDevices, GoOnAfterTheAccountIsDeletedOnOne) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    EXPECT_EQ(Play("tablet", 0, true), first);
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.Run(phone.Get<IAccount>()->DeleteUser({}));
    }
    EXPECT_EQ(Play("tablet", 30, true), first + 30);  // where she finds herself signed out
    for (const char* device : {"tablet", "phone"}) EXPECT_EQ(Play(device, 0, true), first + 30) << device;
}

// As after a backup of the backend has been restored that is older than their registration.
TEST_F(TwoDevices, MeetAgainWhenTheBackendHasForgottenThem) {
    const Log::Capture log;
    int coins = Play("phone", 100, true);
    EXPECT_EQ(Play("tablet", 0, true), coins);
    for (const char* forgotten : {"devices", "users", "userSettings"}) {
        peer->Edit([&](Json& kept) { kept.Set(forgotten, JsonTable()); });
        coins = Play("phone", 50, true);
        for (const char* device : {"phone", "tablet"}) Play(device, 0, true);  // they are registered again
        EXPECT_EQ(Play("tablet", 0, true), coins) << forgotten;
    }
}

TEST_F(TwoDevices, KeepWhatBothHavePaidForSinceTheBackendHasForgottenThem) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    EXPECT_EQ(Play("tablet", 0, true), first);
    ForgetIda();
    for (const char* device : {"phone", "tablet"}) Start(device, "Ida Holm").Buy("coinpack1");
    for (const char* device : {"phone", "tablet"}) Play(device, 0, true);
    for (const char* device : {"phone", "tablet"}) EXPECT_EQ(Play(device, 0, true), first + 1000) << device;
    EXPECT_EQ(users.size(), 2u);
}

TEST_F(TwoDevices, KeepWhatWasPaidForSinceTheLastBackupOfTheBackend) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    EXPECT_EQ(Play("tablet", 0, true), first);
    Json backup;
    peer->Edit([&](const Json& kept) { backup = Json::Parse(kept["userSettings"].Write()); });
    Start("phone", "Ida Holm").Buy("coinpack1");
    for (const char* device : {"phone", "tablet"}) EXPECT_EQ(Play(device, 0, true), first + 500) << device;
    peer->Edit([&](Json& kept) { kept.Set("userSettings", backup); });
    for (const char* device : {"phone", "tablet"}) EXPECT_EQ(Play(device, 0, true), first + 500) << device;
}

TEST_F(TwoDevices, LeaveTheAccountAloneWhileNobodyPlays) {
    const Log::Capture log;
    Play("phone", 0, true);
    Play("tablet", 0, true);
    Play("phone", 0, true);
    peer->ForgetRequests();
    for (int hour = 1; hour < 4; ++hour) {
        SystemClock::LetPass(std::chrono::hours(1));
        peer->SetClockOffset(7 * hour);  // no two clocks go alike
        Play(hour % 2 == 0 ? "tablet" : "phone", 0, true);
    }
    EXPECT_EQ(std::ranges::count(peer->Paths(), "/game/v2/user-settings/patch"), 0);
}

TEST_F(TwoDevices, HaveWhatWasDoneBeforeSigningOut) {
    const Log::Capture log;
    const int first = Play("phone", 100, true);
    EXPECT_EQ(Play("tablet", 0, true), first);
    {
        QuietGame game = Start("phone", "Ida Holm");
        EXPECT_EQ(game.Get<ILivesManager>()->LifeRegenerationMaxCount(), 6);
        game.Get<IInventoryManager>()->ChangeAmount({InventoryItem::Coin, 70, "test"});
        game.Run(game.Get<IAccount>()->DoLogout({}, {.silentLogout = true, .logoutEverywhere = false}));
        EXPECT_FALSE(game.Get<IAccount>()->HasValidCloudUser());
        EXPECT_EQ(game.Get<ILivesManager>()->LifeRegenerationMaxCount(), 5);
    }
    EXPECT_EQ(Play("tablet", 0, true), first + 70);
}

TEST_F(TwoDevices, SkipTheStoryForWhoSignsInAndKnowsIt) {
    const Log::Capture log;
    levelsWon = 5;
    Play("phone", 0, true);
    OnlineGame<Boot> tablet(folder / "tablet", ConstantsOf("Ida Holm"), {270, 480});
    std::string script;
    for (const char* button :
         {"Bottom/SignIn", "AuthenticationInfoView/Continue", "LoginView/Platform1", "AuthenticationResultView/Close"})
        script += fmt::format("await {0}\nframes 40\ntap {0}\n", button);
    ASSERT_TRUE(tablet.Play(script));
    const auto map = [] { return UIViewManager::Instance().FindView<MainMapButtonsView>(); };
    EXPECT_TRUE(tablet.Await(map));
    EXPECT_EQ(tablet.Get<IMainProgression>()->GetFarthestUnlockedLevelIndex(), 5);
    tablet.Frames(120);
    EXPECT_EQ(UIViewManager::Instance().FrontFill(), 0);
    EXPECT_FALSE(UICamera::InputDisabled() || RequestSwitch::AreRequestsBlocked());
}

// Servers are asked when the title has closed, and may answer when the map is there. Then the player's face walks on.
TEST_F(TwoDevices, MeetOnTheMap) {
    const Log::Capture log;
    levelsWon = 3;
    for (const char* device : {"tablet", "phone"}) Play(device, 0, true);
    levelsWon = 16;
    Play("phone", 0, true);
    OnlineGame<Boot> tablet(folder / "tablet", ConstantsOf("Ida Holm"), {270, 480});
    ASSERT_TRUE(tablet.Play("await IntroView\nframes 150"));
    for (const char* path : {"/game/v1/user-settings/get", "/game/v2/user-settings/patch"})
        peer->Provoke({.path = path, .ending = Trouble::Ending::Held});
    ASSERT_TRUE(tablet.Play("tap Play/Button\nawait MainMapButtonsView\nframes 60"));
    const auto progression = tablet.Get<IMainProgression>();
    EXPECT_EQ(progression->GetFarthestUnlockedLevelIndex(), 3);
    const auto map = tablet.Get<IFlowStack>()->Find<MainMapFlow>();
    const auto isLevelThere = [&] {
        const auto dots = map->MapContent().MapView()->Streamer().Dots();
        return std::ranges::any_of(dots, [](const MapDotBase* dot) { return dot->LevelId() == 16; });
    };
    EXPECT_FALSE(isLevelThere());
    peer->Release();
    EXPECT_TRUE(tablet.Await(isLevelThere));
    EXPECT_TRUE(tablet.Await([&] { return !map->MapContent().Avatars().AnyAvatarsNeedMoving(); }));
    tablet.Play("frames 60\nshot build/test/pictures/OtherDevice.png");
}
