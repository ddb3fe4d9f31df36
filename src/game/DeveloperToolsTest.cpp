#include "base/Log.h"
#include "boot/ManagerRepository.h"
#include "game/TestBoots.h"
#include "game/boot/ConsoleCommands.h"
#include "inventory/IInventoryManager.h"
#include "levels/LevelDatabase.h"
#include "map/GateManager.h"
#include "map/devtools/DeveloperView.h"
#include "map/hud/MainMapButtonsView.h"
#include "map/unused/CheatCompleteLevel.h"
#include "platform/SystemInfo.h"
#include "presentation/BuildNumberView.h"
#include "ui/ClientCheats.h"
#include "ui/UIViewManager.h"

using DeveloperTools = RestartedGame<MapBoot>;

// What developers give and take in the running game.
TEST_F(DeveloperTools, GiveTakeAndClearTheMap) {
    size = {90, 160};
    Start();
    Play("await Deck/Play\nseconds 2");
    UIViewManager& views = UIViewManager::Instance();
    const auto inventory = Get<IInventoryManager>();

    const int coins = inventory->Coins();
    Play("console Give Coin 100\nconsole Deplete Life");
    EXPECT_EQ(inventory->Coins(), coins + 100);
    EXPECT_EQ(inventory->Lives(), 0);
    {
        const Log::Capture log;
        for (const char* wrong : {"Give BosterShield 5", "Give Coin", "Give Coin -5", "Give Coin many", "Take", ""})
            EXPECT_FALSE(RunConsoleCommand(wrong)) << wrong;
        EXPECT_NE(log.Text().find("did you mean 'BoosterShield'?"), std::string::npos) << log.Text();
    }
    EXPECT_EQ(inventory->Coins(), coins + 100);

    const auto progression = Get<IMainProgression>();
    const LevelProxy fifth = progression->GetDatabase()->GetLevel(4);
    CheatCompleteLevel(*progression, fifth, 2);
    EXPECT_EQ(progression->GetNumberOfStarsInLevel(4), 2);
    CheatCompleteLevel(*progression, fifth);
    EXPECT_EQ(progression->GetFarthestCompletedLevelIndex(), 3);

    // The button stands in a view of the game, and works once somebody listens.
    const SceneObject* original = Resources::LoadTemplate("Map/DeveloperView");
    const auto tap = [&] {
        auto& button = SceneObject::Create("Cheat").Add<ShowViewCheatButton>();
        button.cheatView = const_cast<SceneObject*>(original);
        button.Owner().Send("ButtonClicked");
    };
    tap();
    EXPECT_FALSE(views.FindView<DeveloperView>());
    const ShowViewCheatButtonController controller(Get<IViewPresenter>());
    tap();
    ASSERT_TRUE(views.FindView<DeveloperView>());

    Play("seconds 1\ntap DeveloperView/Life");
    EXPECT_EQ(inventory->Lives(), 10);
    const auto gates = Get<GateManager>();
    gates->ResetTimer();
    Play("tap DeveloperView/Gate");
    EXPECT_LT(gates->SecondsUntilNextPlay(), 1);
    Play("tap DeveloperView/Life\ntap DeveloperView/Coins\ntap DeveloperView/Hide");
    EXPECT_EQ(inventory->Lives(), 9);
    EXPECT_EQ(inventory->Coins(), coins + 200);
    Play("key back\nseconds 1");
    EXPECT_FALSE(views.FindView<DeveloperView>());
    EXPECT_FALSE(views.FindView<MainMapButtonsView>());

    BuildNumberView& number = BuildNumberView::Create();
    Play("seconds 1\nexpect BuildNumberView/Number");
    EXPECT_EQ(number.Owner().Find("Number")->Need<UILabel>().Text(),
              SystemInfoHelper::Facts().versionName + "-" + std::to_string(SystemInfoHelper::Facts().versionCode));
    number.Owner().Destroy();
    Play("seconds 1\nmissing BuildNumberView");
}
