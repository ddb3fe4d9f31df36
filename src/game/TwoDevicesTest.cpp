// One player with two devices, who plays on both in turn, with and without a connection.
#include <gtest/gtest.h>
#include <unistd.h>

#include <set>

#include "base/Log.h"
#include "boot/Constants.h"
#include "boot/RequestSwitch.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "engine/app/Application.h"
#include "engine/app/Script.h"
#include "engine/assets/Resources.h"
#include "engine/device/NativeAlert.h"
#include "game/GameTypes.h"
#include "game/QuietBoot.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseCollection.h"
#include "map/hud/MainMapButtonsView.h"
#include "peer/Peer.h"
#include "platform/ActivityManager.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/IPurchaseFlow.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

struct TwoDevices : testing::Test {
    TwoDevices() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        // Other tests bring levels of their own.
        LevelDatabaseCollection::Instance().Add(Resources::Load<LevelDatabase>("LevelDatabases/Main"));
        peer = std::make_unique<Peer>(folder / "peer", ReadConstants());
        Files::Write(constants, *Files::Read(peer->Constants()) + "SOCIAL_PERSON Ida Holm\n");
    }
    ~TwoDevices() override {
        NativeAlert::SetPresenter(presenter);
        peer.reset();
        Files::Delete(folder);
    }

    // Starts the game on a device, where Ida earns coins, or spends them. Gives how many she has in the end.
    int Play(const std::string& device, int coins, bool isOnline) {
        Application application(
            {.title = device, .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder / device});
        const auto boot = std::make_shared<QuietBoot>(application, isOnline ? constants : "");
        boot->Start();
        while (!boot->HasBooted()) application.Frame();
        const BuildResults& results = boot->GetBuildResults();
        const auto await = [&](const Routine& routine) {
            const auto fiber = Fiber::Run(routine);
            for (int i = 0; i < 6000 && !fiber->IsTerminated(); ++i) {
                application.Frame();
                usleep(1000);
            }
            EXPECT_TRUE(fiber->IsTerminated());
        };
        const auto inventory = results.Get<IInventoryManager>();
        inventory->ChangeAmount({InventoryItem::Coin, coins, "test"});
        if (levelsWon > 0) results.Get<IMainProgression>()->Developer_CompleteLevels(levelsWon - 1, 3, false);
        if (isOnline) {
            const auto account = results.Get<IAccount>();
            if (!account->IsUserLoggedIn()) {
                EnumeratorResult<SignInOutcome> outcome;
                await(account->DoLogin("facebook", outcome));
                EXPECT_EQ(outcome.value, SignInOutcome::Succeeded);
            }
            users.insert(account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : "nobody");
            // Each does one thing: to tell what has changed here, and to hear what has changed elsewhere.
            for (int i = 0; i < 3; ++i) await(results.Get<IUserSettings>()->SyncUserSettingsAndWaitForFinish());
        }
        return inventory->Coins();
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-devices-{}", getpid());
    const std::filesystem::path constants = folder / "constants.txt";
    std::unique_ptr<Peer> peer;
    // The player says yes to the network and to the store.
    const NativeAlert::Presenter presenter =
        NativeAlert::SetPresenter([](const NativeAlert& alert) { alert.answered(0); });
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

    // The backend takes a change, and its answer never arrives.
    peer->Provoke({.path = "/game/v2/user-settings/patch", .times = 3, .ending = Trouble::Ending::Cut});
    Play("phone", -20, true);
    EXPECT_EQ(Play("tablet", 5, true), first + 5);
    EXPECT_EQ(Play("phone", 0, true), first + 5);
    EXPECT_EQ(Play("tablet", 0, true), first + 5);
    EXPECT_EQ(users.size(), 1u);
}

TEST_F(TwoDevices, SkipTheStoryForWhoSignsInAndKnowsIt) {
    const Log::Capture log;
    levelsWon = 5;
    Play("phone", 0, true);
    Application application(
        {.title = "new", .width = 270, .height = 480, .isHeadless = true, .dataFolder = folder / "new"});
    const auto boot = std::make_shared<Boot>(application, constants);
    boot->Start();
    Files::Write(folder / "script", "await Bottom/SignIn\nframes 5\ntap Bottom/SignIn\n");
    ASSERT_TRUE(Script(folder / "script").Run(application));
    const auto map = [] { return UIViewManager::Instance().FindView<MainMapButtonsView>(); };
    for (int i = 0; i < 20000 && !map(); ++i) {
        application.Frame();
        usleep(1000);
    }
    EXPECT_TRUE(map());
    EXPECT_EQ(boot->GetBuildResults().Get<IMainProgression>()->GetFarthestUnlockedLevelIndex(), 5);
    for (int i = 0; i < 120; ++i) application.Frame();
    EXPECT_EQ(UIViewManager::Instance().FrontFill(), 0);
    EXPECT_FALSE(UICamera::InputDisabled() || RequestSwitch::AreRequestsBlocked());
}

// The backend asks for proof of each payment.
TEST_F(TwoDevices, TellOfAPayment) {
    using namespace InAppPurchase;
    Application application(
        {.title = "shop", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder / "shop"});
    const auto boot = std::make_shared<QuietBoot>(application, peer->Constants());
    boot->Start();
    while (!boot->HasBooted()) application.Frame();
    const auto products = boot->GetBuildResults().Get<IProducts>();
    while (!products->HasStoreReadyProducts()) application.Frame();

    const EnumeratorResult<PurchaseResult> result;
    const auto flow = boot->GetBuildResults().Get<IPurchaseFlowFactory>()->CreatePurchaseFlow();
    const auto fiber = Fiber::Run(flow->DoPurchase(
        products->GetProductFromIdentifier(InAppProductVantrelInfo::FullIdentifier("coinpack1")), result));
    while (!fiber->IsTerminated()) application.Frame();
    EXPECT_EQ(result.value.Status, PurchaseStatus::Succeeded);

    std::string known;
    for (int i = 0; i < 6000 && known != "paid"; ++i) {
        if (i % 100 == 50) ActivityManager::Resume();  // each return is an occasion to send what waits
        application.Frame();
        usleep(1000);
        peer->Edit(
            [&](Json& kept) { known = kept["transactions"][result.value.TransactionData.Id]["result"].ToText(); });
    }
    EXPECT_EQ(known, "paid");
}
