// One player with two devices, who plays on both in turn, with and without a connection.
#include <set>

#include "base/Log.h"
#include "boot/RequestSwitch.h"
#include "cloud/sync/UserSettings.h"
#include "game/OnlineTest.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "map/hud/MainMapButtonsView.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

struct TwoDevices : OnlineTest {
    // Starts the game on a device, where Ida earns coins, or spends them. Gives how many she has in the end.
    int Play(const std::string& device, int coins, bool isOnline) {
        QuietGame game(folder / device, isOnline ? constants : "");
        const auto inventory = game.Get<IInventoryManager>();
        inventory->ChangeAmount({InventoryItem::Coin, coins, "test"});
        if (levelsWon > 0) game.Get<IMainProgression>()->Developer_CompleteLevels(levelsWon - 1, 3, false);
        if (isOnline) {
            game.SignIn();
            const auto account = game.Get<IAccount>();
            users.insert(account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : "nobody");
            // Each does one thing: to tell what has changed here, and to hear what has changed elsewhere.
            for (int i = 0; i < 3; ++i) game.Run(game.Get<IUserSettings>()->SyncUserSettingsAndWaitForFinish());
        }
        return inventory->Coins();
    }

    const std::filesystem::path constants = ConstantsOf("Ida Holm");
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
    std::string script;
    for (const char* button :
         {"Bottom/SignIn", "AuthenticationInfoView/Continue", "LoginView/Platform1", "AuthenticationResultView/Close"})
        script += fmt::format("await {0}\nframes 40\ntap {0}\n", button);
    ASSERT_TRUE(PlayScript(application, script));
    const auto map = [] { return UIViewManager::Instance().FindView<MainMapButtonsView>(); };
    EXPECT_TRUE(Await(application, map));
    EXPECT_EQ(boot->GetBuildResults().Get<IMainProgression>()->GetFarthestUnlockedLevelIndex(), 5);
    for (int i = 0; i < 120; ++i) application.Frame();
    EXPECT_EQ(UIViewManager::Instance().FrontFill(), 0);
    EXPECT_FALSE(UICamera::InputDisabled() || RequestSwitch::AreRequestsBlocked());
}
