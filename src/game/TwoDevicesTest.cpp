// One player with two devices, who plays on both in turn, with and without a connection.
#include <gtest/gtest.h>
#include <unistd.h>

#include <set>

#include "base/Log.h"
#include "boot/Constants.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/QuietBoot.h"
#include "inventory/IInventoryManager.h"
#include "peer/Peer.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct TwoDevices : testing::Test {
    TwoDevices() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        peer = std::make_unique<Peer>(folder / "peer", ReadConstants());
    }
    ~TwoDevices() override {
        peer.reset();
        Files::Delete(folder);
    }

    // Starts the game on a device, where Ann earns coins, or spends them. Gives how many she has in the end.
    int Play(const std::string& device, int coins, bool isOnline) {
        Application application(
            {.title = device, .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder / device});
        const auto boot = std::make_shared<QuietBoot>(application, isOnline ? peer->Constants() : "");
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
        if (isOnline) {
            const auto account = results.Get<IAccount>();
            if (!account->IsUserLoggedIn()) {
                EnumeratorResult<bool> isSuccessful;
                await(account->DoLogin("facebook", isSuccessful));
                EXPECT_TRUE(isSuccessful.value);
            }
            users.insert(account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : "nobody");
            // Each does one thing: to tell what has changed here, and to hear what has changed elsewhere.
            for (int i = 0; i < 3; ++i) await(results.Get<IUserSettings>()->SyncUserSettingsAndWaitForFinish());
        }
        return inventory->Coins();
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-devices-{}", getpid());
    std::unique_ptr<Peer> peer;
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
