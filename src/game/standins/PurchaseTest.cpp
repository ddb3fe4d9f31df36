// Money that is never lost: the purchase engine together with the pretended store, whatever happens to the game.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "base/Log.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/device/NativeAlert.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "game/standins/OfflineStore.h"
#include "inventory/InventoryManager.h"
#include "platform/ActivityManager.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "runtime/FiberCtrl.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/InAppPurchaseSystemBuilder.h"
#include "shop/purchase/User.h"

using namespace InAppPurchase;

namespace {

constexpr const char* catalogue = R"({"IAPConfig": {"InAppProducts": [
    {"Identifier": "coins", "Title": "Coins", "Price": 1.99, "CurrencyCode": "USD", "Amount": 500},
    {"Identifier": "chest", "Title": "Chest", "Price": 9.99, "CurrencyCode": "USD", "Amount": 9000},
    {"Identifier": "mystery", "Title": "Nobody knows what", "Price": 1},
    {"Identifier": "free", "Title": "Free", "Price": 0, "Amount": 7},
    {"Identifier": "cursed", "Title": "Cursed", "Price": -3, "Amount": 7}]}})";

std::string Full(std::string_view product) { return InAppProductVantrelInfo::FullIdentifier(product); }

// Gives the coins of a product that was paid while nobody waited.
struct LateCoins final : IDeferredPurchaseObserver {
    std::shared_ptr<IProducts> products;
    std::shared_ptr<IInventoryManager> inventory;
    std::vector<std::string> buyers;  // who has got something from it

    int Amount(const PurchaseEventData& purchase) const {
        const auto product = products->GetConfigDefinedProduct(purchase.ProductIdentifier);
        return product ? product->Amount() : 0;
    }
    bool IsPurchaseRelevantForObserver(const PurchaseEventData& purchase) const override {
        return Amount(purchase) > 0;
    }
    void GivePurchaseRewards(const PurchaseEventData& purchase) override {
        inventory->AddCoins(Amount(purchase), purchase.ProductIdentifier);
        buyers.push_back(purchase.Buyer);
    }
    std::optional<CompletedDeferredPurchase> GetCompletedPurchaseInfo(
        const PurchaseEventData& purchase) const override {
        return CompletedDeferredPurchase{.IAPIdentifier = purchase.ProductIdentifier,
                                         .RewardsGiven = {{InventoryItem::Coin, Amount(purchase)}}};
    }
};

// The player closes each message at once.
struct Dialogs final : IDialogViewProvider {
    struct Closed : UIViewState {
        explicit Closed(const UIViewState& shown) : UIViewState(shown) { *result = 0; }
    };
    int shown = 0;
    std::string told, reason;  // all titles, and the last text
    UIViewState ShowProgressView(std::string) override {
        ++shown;
        return UIViewState(SceneObject::Create("Progress").Add<UIView>());
    }
    UIViewState ShowMessageBox(std::string title, std::string text, std::string, std::string) override {
        told += title;
        reason = std::move(text);
        return Closed(ShowProgressView({}));
    }
};

// One run of the game on a device: its folder is all that stays.
struct GameRun {
    Scene scene;
    std::shared_ptr<OfflineStore> billing;
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(catalogue);
    std::shared_ptr<InventoryManager> inventory;
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<Dialogs> dialogs = std::make_shared<Dialogs>();
    ApplicationLifeCycleEvents lifeCycle{ActivityManager::onResumeEvent};
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::shared_ptr<UserSettingsManager> settings;
    InAppPurchaseSystem system;
    std::shared_ptr<LateCoins> late = std::make_shared<LateCoins>();

    explicit GameRun(const Files::Path& folder, bool isBooted = true, bool isSignedIn = false) {
        if (!isSignedIn) account->user.reset();
        VantrelPlayerPrefs::Open(folder / "preferences");
        VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        if (isSignedIn) settings->SetOtherDevices(IUserSettings::OtherDevices::Awaited);
        inventory = std::make_shared<InventoryManager>(settings);
        billing = std::make_shared<OfflineStore>(folder / "store.json", configuration);
        system = InAppPurchaseSystemBuilder(
                     {configuration, settings, analytics, dialogs,
                      std::shared_ptr<IApplicationLifeCycleEvents>(std::shared_ptr<void>(), &lifeCycle),
                      std::make_shared<ExternalAnalytics>(), std::make_shared<SystemInfo>(),
                      std::make_shared<ConstantsProvider>(ConstantsProvider::Constants{{"ANDROID_PUBLIC_KEY", "key"}}),
                      billing, std::make_shared<PresentPlayer>(account, settings)})
                     .Build();
        late->products = system.Products;
        late->inventory = inventory;
        system.DeferredPurchaseNotifier->Register(late);
        if (isBooted) lifeCycle.BootWasCompleted();
    }
    ~GameRun() { VantrelPlayerPrefs::Open({}); }  // without a last word, as when it is killed

    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame(1.0f / 32);
    }
    void SignIn(std::string player) {
        account->user = CloudUser{.cloudId = player};
        settings->SetOwner(player);
        settings->settingsSynced.Raise();
    }
    // Buys a product as a shop does.
    Routine Buy(std::string product, EnumeratorResult<PurchaseResult> result) {
        while (!system.Products->HasStoreReadyProducts()) co_yield NextFrame{};
        const auto found = system.Products->GetProductFromIdentifier(Full(product));
        if (!found) co_return;
        co_yield system.PurchaseFlowFactory->CreatePurchaseFlow()->DoPurchase(found, result);
        if (result.value.Status == PurchaseStatus::Succeeded) inventory->AddCoins(found->Amount(), product);
    }
    PurchaseResult BuyAndWait(const std::string& product, int frames = 200) {
        const EnumeratorResult<PurchaseResult> result;
        const auto fiber = Fiber::Run(Buy(product, result));
        for (int i = 0; i < frames && !fiber->IsTerminated(); ++i) Frames(1);
        EXPECT_TRUE(fiber->IsTerminated());
        fiber->Terminate();
        return result;
    }
    int Count(std::string_view event) const {
        return std::ranges::count(analytics->events, event, &AnalyticsMemory::Entry::name);
    }
};

struct PurchaseTest : testing::Test {
    // The folder lies in memory where possible, because each purchase waits for the disk, and the tests make thousands.
    const Files::Path folder =
        (Files::Exists("/dev/shm") ? Files::Path("/dev/shm") : std::filesystem::temp_directory_path()) /
        fmt::format("dabbleroo-purchase-{}", getpid());

    PurchaseTest() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
    }
    ~PurchaseTest() override {
        L::SetRuntime(nullptr);
        Files::Delete(folder);
    }
    // A player with 100 coins, whose next purchases end as listed.
    void Prepare(const std::string& next) {
        Files::Write(folder / "store.json", R"({"next": [)" + next + "]}");
        GameRun run(folder);
        run.inventory->SetAmount(InventoryItem::Coin, 100, {});
        VantrelPlayerPrefs::Save();
    }
};

}  // namespace

// Nobody pays twice, and nobody gets anything twice: whoever began with 100 coins has 500 more for each payment.
TEST_F(PurchaseTest, IsWholeOrNothingWheneverTheGameIsKilled) {
    // The game writes its file at most once a second, but that may happen in any frame. So the test kills it after
    // every frame, with and without such a write.
    const auto tryAll = [this](const std::string& outcome, bool isWritten) {
        SCOPED_TRACE(outcome + (isWritten ? ", written in every frame" : ""));
        Prepare('"' + outcome + '"');
        std::vector<Files::Path> copies;
        {
            GameRun run(folder);
            run.Frames(10);
            const auto fiber = Fiber::Run(run.Buy("coins", {}));
            for (int i = 0; i < 60; ++i) {
                run.Frames(1);
                if (isWritten) VantrelPlayerPrefs::Save();
                copies.push_back(folder / std::to_string(copies.size()));
                std::filesystem::create_directory(copies.back());
                for (const char* file : {"preferences", "store.json"})
                    std::filesystem::copy_file(folder / file, copies.back() / file);
            }
            EXPECT_TRUE(fiber->IsTerminated());
        }
        int paid = 0;
        for (const Files::Path& copy : copies) {
            for (int start = 0; start < 2; ++start) {
                GameRun run(copy);
                run.Frames(20);
                EXPECT_EQ(run.inventory->Coins(), 100 + 500 * run.billing->state.paid) << copy << ", start " << start;
                EXPECT_TRUE(run.billing->state.owned.empty());
                paid += run.billing->state.paid;
            }
        }
        EXPECT_GT(paid, 40);
        EXPECT_LT(paid, static_cast<int>(2 * copies.size()));
        Files::Delete(folder);
    };
    for (const char* outcome : {"buy", "foreign", "late 0.5", "restart"}) {
        for (const bool isWritten : {false, true}) tryAll(outcome, isWritten);
    }
}

// The game is killed again and again, each time at a random moment.
TEST_F(PurchaseTest, OutlivesBeingKilledAgainAndAgain) {
    std::string outcomes;
    for (int i = 0; i < 500; ++i) {
        for (const char* outcome : {"buy", "late 0.2", "foreign", "restart", "cancel"})
            outcomes.append(outcomes.empty() ? "" : ",").append("\"").append(outcome).append("\"");
    }
    Prepare(outcomes);
    for (int kill = 0; kill < 24; ++kill) {
        int frames[2];
        ASSERT_EQ(pipe(frames), 0);
        const pid_t game = fork();
        if (game == 0) {
            GameRun run(folder);
            for (std::shared_ptr<Fiber> fiber;;) {
                if (!fiber || fiber->IsTerminated()) fiber = Fiber::Run(run.Buy("coins", {}));
                run.Frames(1);
                if (write(frames[1], "", 1) != 1) _exit(1);
            }
        }
        close(frames[1]);
        char frame = 0;
        for (int i = 0; i < 5 + kill * 4; ++i) ASSERT_EQ(read(frames[0], &frame, 1), 1);
        ::kill(game, SIGKILL);
        int status = 0;
        waitpid(game, &status, 0);
        close(frames[0]);
        ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL);
    }
    GameRun run(folder);
    run.Frames(50);
    EXPECT_GT(run.billing->state.paid, 20);
    EXPECT_EQ(run.inventory->Coins(), 100 + 500 * run.billing->state.paid);
    EXPECT_TRUE(run.billing->state.owned.empty());
}

TEST_F(PurchaseTest, EndsAsTheStoreDoes) {
    struct Case {
        const char* outcome;
        PurchaseStatus status;
        int paid, late;  // purchases, and those of them that came when nobody waited
        const char* event;
    };
    for (const Case& expected : {Case{"buy", PurchaseStatus::Succeeded, 1, 0, "purchaseSucceeded"},
                                 {"foreign", PurchaseStatus::Succeeded, 1, 0, "purchaseSucceeded"},
                                 {"cancel", PurchaseStatus::Cancelled, 0, 0, "purchaseCancelled"},
                                 {"refunded", PurchaseStatus::Cancelled, 0, 0, "purchaseCancelled"},
                                 {"fail response: 6:Error", PurchaseStatus::Failed, 0, 0, "purchaseFailed"},
                                 {"leave", PurchaseStatus::Deferred, 0, 0, "purchaseStarted"},
                                 {"late 3", PurchaseStatus::Deferred, 1, 1, "purchaseDeferred"}}) {
        SCOPED_TRACE(expected.outcome);
        Prepare(fmt::format(R"("{}", "buy")", expected.outcome));
        GameRun run(folder);
        const PurchaseResult result = run.BuyAndWait("coins");
        EXPECT_EQ(result.Status, expected.status);
        EXPECT_EQ(run.dialogs->told, result.Status == PurchaseStatus::Failed     ? "Nothing was bought"
                                     : result.Status == PurchaseStatus::Deferred ? "Not there yet"
                                                                                 : "");
        EXPECT_EQ(result.TransactionData.Id.empty(), expected.status != PurchaseStatus::Succeeded);
        run.Frames(150);
        EXPECT_EQ(run.Count(expected.event), 1);
        EXPECT_EQ(run.Count("unvalidatedTransaction") > 0, expected.paid > 0);
        for (const auto& event : run.analytics->events) {
            if (event.name != "unvalidatedTransaction") continue;
            EXPECT_EQ(event.parameters["LocalPrice"], Json(1.99));
            EXPECT_NE(event.parameters["PurchaseSessionId"], Json(""));
        }
        EXPECT_EQ(run.inventory->Coins(), 100 + 500 * expected.paid);
        EXPECT_EQ(run.system.PersistedCompletedDeferredPurchases->GetCompletedDeferredPurchases().size(),
                  static_cast<std::size_t>(expected.late));
        EXPECT_EQ(run.system.User->IsPayingUser(), expected.paid > 0);
        // The store sells the same product again at once.
        EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Succeeded);
        EXPECT_EQ(run.inventory->Coins(), 100 + 500 * (expected.paid + 1));
        Files::Delete(folder);
    }
}

TEST_F(PurchaseTest, DoesNotSellAgainWhatIsBeingPaid) {
    Prepare(R"("late 5", "buy", "late 99", "buy")");
    GameRun run(folder);
    EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Deferred);
    EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Failed);
    EXPECT_EQ(run.BuyAndWait("chest").Status, PurchaseStatus::Succeeded);
    EXPECT_EQ(run.inventory->Coins(), 9100);
    run.Frames(200);
    EXPECT_EQ(run.billing->state.paid, 2);
    EXPECT_EQ(run.inventory->Coins(), 9600);
    EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Deferred);
    run.billing->state.owned.clear();  // the store has waited for the money long enough
    EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Succeeded);
    EXPECT_EQ(run.inventory->Coins(), 10100);
}

TEST_F(PurchaseTest, GivesWhatWasPaidWhenNobodyWaitsAnyMore) {
    Prepare(R"("buy", "silent", "buy")");
    GameRun run(folder);
    run.Frames(10);
    // A second purchase is refused while the first one runs. When the first buyer stops waiting, his purchase still
    // ends well.
    auto fiber = Fiber::Run(run.Buy("coins", {}));
    while (!run.system.Store->IsSessionActive()) run.Frames(1);
    EXPECT_EQ(run.BuyAndWait("chest").Status, PurchaseStatus::AnotherPurchaseInProgress);
    EXPECT_EQ(run.dialogs->shown, 1);
    while (run.billing->state.next.size() == 3) run.Frames(1);
    fiber->Terminate();
    run.Frames(50);
    EXPECT_EQ(run.inventory->Coins(), 600);
    // A store that never answers: the player goes away and comes back.
    const EnumeratorResult<PurchaseResult> result;
    fiber = Fiber::Run(run.Buy("coins", result));
    run.Frames(2000);
    EXPECT_FALSE(fiber->IsTerminated());
    // As long as it still asks, his return is no answer.
    NativeAlert::Show({.title = "Store"});
    ActivityManager::Resume();
    run.Frames(5);
    EXPECT_FALSE(fiber->IsTerminated());
    Input::Press(Key::Escape);
    Input::Release(Key::Escape);
    Input::NextFrame();
    run.Frames(1);
    Input::NextFrame();
    ActivityManager::Resume();
    run.Frames(5);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_EQ(result.value.Status, PurchaseStatus::Deferred);
    EXPECT_EQ(run.BuyAndWait("chest").Status, PurchaseStatus::Succeeded);
    EXPECT_EQ(run.inventory->Coins(), 9600);
}

TEST_F(PurchaseTest, GivesANewInstallationWhatIsStillOwned) {
    Prepare(R"("restart")");
    GameRun(folder).BuyAndWait("coins");
    Files::Delete(folder / "preferences");
    Files::Delete(folder / "preferences.last");
    for (int start = 0; start < 2; ++start) {
        GameRun run(folder);
        run.billing->state.inventoriesToFail = 2;  // there is no connection yet
        run.Frames(32 * 7);
        EXPECT_EQ(run.inventory->Coins(), 500);
    }
}

// The store couldn't mark the purchase as used before the player went on with another device.
TEST_F(PurchaseTest, GivesAPaymentOnOneDeviceOnly) {
    Prepare(R"("buy")");
    std::optional<PersistableState> given;
    {
        GameRun phone(folder, true, true);
        phone.settings->SetOtherDevices(IUserSettings::OtherDevices::Heard);
        phone.billing->state.consumptionsToFail = 99;
        EXPECT_EQ(phone.BuyAndWait("coins").Status, PurchaseStatus::Succeeded);
        EXPECT_EQ(phone.billing->state.owned.size(), 1u);
        given = phone.settings->GetSettings<PersistableState>();
    }
    for (const bool hasConnection : {true, false}) {
        Files::Delete(folder / "preferences");
        Files::Delete(folder / "preferences.last");
        GameRun tablet(folder, true, true);
        tablet.Frames(30);
        EXPECT_EQ(tablet.inventory->Coins(), 0) << "it doesn't know yet";
        if (hasConnection) tablet.settings->GetSettings<PersistableState>().MergeFromOther(*given, nullptr);
        tablet.settings->SetOtherDevices(hasConnection ? IUserSettings::OtherDevices::Heard
                                                       : IUserSettings::OtherDevices::Unheard);
        tablet.Frames(30);
        EXPECT_EQ(tablet.inventory->Coins(), hasConnection ? 0 : 500) << "nobody shall wait for ever";
    }
}

// Two players on one device want the same product, and only the first one pays for it.
TEST_F(PurchaseTest, KnowsWhoHasPaidWhoeverWantsItNext) {
    const std::vector<std::string> ann{CloudUser::MarkOf("ann")};
    Prepare(R"("late 3", "restart", "buy")");
    {
        GameRun run(folder);
        run.SignIn("ann");
        EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Deferred);
        run.SignIn("bob");
        EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Failed);
        run.Frames(150);
        EXPECT_EQ(run.late->buyers, ann);
        EXPECT_FALSE(run.system.User->IsPayingUser()) << "bob has paid nothing";
        run.SignIn("ann");
        run.BuyAndWait("coins");
    }
    // The store reports Ann's payment at the next start. Bob buys the same product while the game still asks what he
    // has got on other devices.
    GameRun run(folder);
    run.SignIn("bob");
    run.settings->SetOtherDevices(IUserSettings::OtherDevices::Awaited);
    const EnumeratorResult<PurchaseResult> result;
    const auto fiber = Fiber::Run(run.Buy("coins", result));
    run.Frames(60);
    run.settings->SetOtherDevices(IUserSettings::OtherDevices::Heard);
    run.Frames(60);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_EQ(result.value.Status, PurchaseStatus::Failed);
    EXPECT_EQ(run.late->buyers, ann);
    EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Succeeded);
    EXPECT_EQ(run.billing->state.paid, 3);
    EXPECT_EQ(run.Count("unvalidatedTransaction"), 2) << "Ann's payment and Bob's, once each";
}

// Ann orders something before she signs in for the first time, and Bob plays when she pays. By then she has deleted her
// account, and has a new one.
TEST_F(PurchaseTest, KnowsWhoHasPaidAlsoWhenSheSignsInLater) {
    Prepare(R"("late 5")");
    GameRun run(folder);
    EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Deferred);
    for (const char* id : {"ann", "newAnn"}) {
        run.settings->ForgetPlayer(run.settings->Owner());
        run.settings->SetOtherDevices(IUserSettings::OtherDevices::Awaited);
        run.SignIn(id);
        run.settings->SetOtherDevices(IUserSettings::OtherDevices::Heard);
    }
    run.SignIn("bob");
    run.Frames(200);
    EXPECT_EQ(run.late->buyers, std::vector{CloudUser::MarkOf("newAnn")});
}

// Bob has signed in, and his own game is still on its way.
TEST_F(PurchaseTest, SellsNothingIntoTheGameOfThePlayerBefore) {
    Prepare(R"("buy")");
    GameRun run(folder);
    run.SignIn("ann");
    run.account->user = CloudUser{.cloudId = "bob"};
    EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Failed);
    EXPECT_EQ(run.dialogs->reason, "Your own game isn't here yet. Please try again later.");
    EXPECT_EQ(run.billing->state.paid, 0);

    // He has paid on another device, with the same account of the store.
    run.billing->state.owned.push_back({{.ProductId = Full("coins"), .PurchaseToken = "on his tablet"}});
    Fiber::Run(run.system.Store->UpdateStoreProducts({}));
    run.Frames(60);
    EXPECT_EQ(run.inventory->Coins(), 100) << "they are Ann's";
    run.settings->SetOtherDevices(IUserSettings::OtherDevices::Awaited);
    run.SignIn("bob");
    run.settings->SetOtherDevices(IUserSettings::OtherDevices::Heard);
    EXPECT_EQ(run.inventory->Coins(), 600);
}

// The store doesn't return whose payment it means, sells what others still have to pay, and keeps to no order.
TEST_F(PurchaseTest, TellsPaymentsApart) {
    Prepare(R"("silent", "silent", "silent", "silent", "silent")");
    GameRun run(folder);
    const auto ask = [&run](const std::string& player) {
        run.SignIn(player);
        const EnumeratorResult<PurchaseResult> result;
        Fiber::Run(run.Buy("coins", result));
        run.Frames(60);
        return result;
    };
    const auto report = [&run](const char* token, PurchaseState state, const std::string& session = "") {
        run.billing->purchaseSucceeded.Raise(
            {.ProductId = Full("coins"), .DeveloperPayload = session, .State = state, .PurchaseToken = token});
        run.Frames(20);
    };
    const auto anns = ask("ann");
    report("cash", PurchaseState::Pending);
    EXPECT_EQ(anns.value.Status, PurchaseStatus::Deferred);
    const auto bobs = ask("bob");
    report("cash", PurchaseState::Purchased);
    report("of last week", PurchaseState::Refunded);
    EXPECT_TRUE(run.system.Store->IsSessionActive());
    report("card", PurchaseState::Purchased);
    EXPECT_EQ(bobs.value.TransactionData.Id, "card");
    EXPECT_EQ(run.late->buyers, std::vector{CloudUser::MarkOf("ann")});
    EXPECT_EQ(run.inventory->Coins(), 1100);
    const auto next = ask("bob");
    report("card", PurchaseState::Purchased);
    EXPECT_TRUE(run.system.Store->IsSessionActive()) << "this was given already";
    report("another card", PurchaseState::Purchased);
    EXPECT_EQ(next.value.TransactionData.Id, "another card");

    ask("ann");
    report("more cash", PurchaseState::Pending);
    run.SignIn("bob");
    report("on his tablet", PurchaseState::Purchased);
    EXPECT_EQ(run.late->buyers.back(), "") << "nobody has asked for it here, so it is for who plays";
    const auto last = ask("bob");
    report("more cash", PurchaseState::Purchased, last.value.SessionId);
    EXPECT_TRUE(run.system.Store->IsSessionActive()) << "it was Ann's before";
    ActivityManager::Resume();
    run.Frames(20);
    EXPECT_EQ(run.late->buyers.back(), CloudUser::MarkOf("ann"));
}

TEST_F(PurchaseTest, UsesUpNoNewPaymentInPlaceOfAnOldOne) {
    Prepare(R"("buy")");
    {
        GameRun run(folder);
        run.billing->state.consumptionsToFail = 99;
        run.BuyAndWait("coins");
    }
    GameRun run(folder, false);
    run.billing->state.consumptionsToFail = 0;
    auto& owned = run.billing->state.owned;
    owned.insert(owned.begin(), {{.ProductId = Full("coins"), .PurchaseToken = "new"}});
    run.Frames(60);
    EXPECT_EQ(owned.front().PurchaseToken, "new") << "the game hasn't started, so nobody could give it";
    run.lifeCycle.BootWasCompleted();
    run.Frames(60);
    EXPECT_EQ(run.inventory->Coins(), 1100);
}

TEST_F(PurchaseTest, LivesWithAStoreInTrouble) {
    // The store sells nothing: it refuses at once, doesn't list its products, or takes too long.
    for (const char* trouble :
         {R"("billingRefused": "response: 3:Billing Unavailable")", R"("inventoriesToFail": 99)", R"("delay": 40)"}) {
        SCOPED_TRACE(trouble);
        Prepare({});
        Files::Write(folder / "store.json", fmt::format("{{{}}}", trouble));
        GameRun run(folder);
        run.Frames(10);
        const auto product = run.system.Products->GetConfigDefinedProducts().front();
        const EnumeratorResult<PurchaseResult> result;
        const auto fiber =
            Fiber::Run(run.system.PurchaseFlowFactory->CreatePurchaseFlow()->DoPurchase(product, result));
        run.Frames(32 * 32);
        EXPECT_TRUE(fiber->IsTerminated());
        EXPECT_EQ(result.value.Status, PurchaseStatus::Failed);
        EXPECT_EQ(run.Count("purchaseFailed"), 1);
        Files::Delete(folder);
    }
    // The store fails to mark a purchase as used. The player keeps what he got, but can't buy the same product again
    // until the game restarts. He can still buy others.
    Prepare(R"("buy", "buy", "buy", "buy")");
    for (int start = 0; start < 2; ++start) {
        GameRun run(folder);
        run.billing->state.consumptionsToFail = start == 0 ? 3 : 0;
        run.Frames(20);
        EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Succeeded);
        run.Frames(50);
        EXPECT_EQ(run.billing->state.owned.size(), start == 0 ? 1u : 0u);
        EXPECT_EQ(run.BuyAndWait("chest").Status, PurchaseStatus::Succeeded);
        EXPECT_EQ(run.inventory->Coins(), 100 + 9500 * (start + 1));
    }
}

TEST_F(PurchaseTest, SellsOnlyWhatHasAPrice) {
    Prepare({});
    GameRun run(folder);
    run.Frames(10);
    EXPECT_TRUE(run.system.Products->GetProductFromIdentifier(Full("coins")));
    for (const char* product : {"free", "cursed", "unheard of"})
        EXPECT_FALSE(run.system.Products->GetProductFromIdentifier(Full(product))) << product;
    // The game doesn't know what this paid product stands for. The payment stays the player's, and he isn't asked to
    // pay again.
    run.billing->state.next = {"late 1"};
    EXPECT_EQ(run.BuyAndWait("mystery").Status, PurchaseStatus::Deferred);
    run.Frames(100);
    EXPECT_EQ(run.billing->state.owned.size(), 1u);
    EXPECT_EQ(run.BuyAndWait("mystery").Status, PurchaseStatus::Succeeded);
    run.Frames(50);
    EXPECT_EQ(run.billing->state.paid, 1);
    EXPECT_TRUE(run.billing->state.owned.empty());
    // The same happens again, but meanwhile another device gives the product.
    run.billing->state.next = {"late 1", "cancel"};
    run.BuyAndWait("mystery");
    run.Frames(100);
    run.billing->state.owned.clear();
    EXPECT_EQ(run.BuyAndWait("mystery").Status, PurchaseStatus::Cancelled);
}

TEST_F(PurchaseTest, GivesOnceWhenAListenerFails) {
    Prepare(R"("buy")");
    const Log::Capture log;
    GameRun run(folder);
    run.system.Store->PurchaseSucceededEvent.SubscribeForever([](const auto&) { Fail("a mistake"); });
    EXPECT_EQ(run.BuyAndWait("coins").Status, PurchaseStatus::Succeeded);
    run.Frames(50);
    EXPECT_EQ(run.inventory->Coins(), 600);
    EXPECT_TRUE(run.billing->state.owned.empty());
}

TEST_F(PurchaseTest, GivesALatePurchaseOnceWhenAListenerFails) {
    Prepare(R"("restart")");
    GameRun(folder).BuyAndWait("coins");
    const Log::Capture log;
    for (int start = 0; start < 2; ++start) {
        GameRun run(folder, false);
        run.inventory->inventoryChanged.SubscribeForever([](const auto&) { Fail("a mistake"); });
        run.Frames(20);
        run.lifeCycle.BootWasCompleted();
        run.Frames(50);
        EXPECT_EQ(run.inventory->Coins(), 600);
        EXPECT_TRUE(run.billing->state.owned.empty());
    }
}

TEST_F(PurchaseTest, TakesAPaymentAfterAnError) {
    Prepare(R"("silent")");
    GameRun run(folder);
    const EnumeratorResult<PurchaseResult> result;
    const auto fiber = Fiber::Run(run.Buy("coins", result));
    run.Frames(60);
    run.billing->purchaseFailed.Raise("response: 6:Error", 6);
    run.Frames(60);
    EXPECT_EQ(result.value.Status, PurchaseStatus::Failed);
    const StorePurchase purchase{.ProductId = Full("coins"), .PurchaseToken = "paid"};
    run.billing->state.owned.push_back({purchase});
    run.billing->purchaseSucceeded.Raise(purchase);
    EXPECT_EQ(run.inventory->Coins(), 600);
}

TEST_F(PurchaseTest, TakesNoOtherAnswerForItsOwn) {
    Prepare(R"("silent", "silent")");
    GameRun run(folder);
    const auto answerWith = [&](const char* product, const char* token) {
        std::string session;
        const EnumeratorResult<PurchaseResult> result;
        const auto fiber = Fiber::Run(run.Buy("chest", result));
        run.Frames(60);
        for (const auto& event : run.analytics->events) {
            if (event.name == "purchaseStarted") session = event.parameters["PurchaseSessionId"].ToText();
        }
        const StorePurchase purchase{.ProductId = Full(product), .DeveloperPayload = session, .PurchaseToken = token};
        if (*token) run.billing->state.owned.push_back({purchase});
        run.billing->purchaseSucceeded.Raise(purchase);
        run.Frames(5);
        EXPECT_FALSE(fiber->IsTerminated());
        ActivityManager::Resume();
        run.Frames(60);
        EXPECT_EQ(result.value.Status, PurchaseStatus::Deferred);
        return run.inventory->Coins();
    };
    EXPECT_EQ(answerWith("coins", "paid"), 600) << "what was paid, and not what was asked for";
    EXPECT_EQ(answerWith("chest", ""), 600);
}
