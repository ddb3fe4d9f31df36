#include "boot/GameEventsSystemBuilder.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/input/Input.h"
#include "inventory/InventoryManager.h"
#include "levelplay/board/PieceTypes.h"
#include "lobby/AchievementsViews.h"
#include "lobby/LobbyTest.h"
#include "lobby/lives/LivesBar.h"
#include "ui/Dialogs.h"

namespace {

struct AchievementsTest : LobbyTest {
    AchievementsTest() {
        repository.Register<IAchievementsManager>(manager);
        repository.Register<IInventoryManager>(inventory);
    }

    void Tell(int type, int value) { events->Emit(type, {}, value); }
    int Progress(const std::string& id) { return manager->GetAchievementProgress(*manager->GetMetaData(id)); }
    bool IsDone(const std::string& id) { return manager->IsAchievementCompleted(*manager->GetMetaData(id)); }
    // The feat that is announced now.
    std::string Shown() {
        const auto* notice = views.FindView<AchievementsNotificationView>();
        return notice ? (*notice->Parameter<std::shared_ptr<AchievementAsset>>(0))->Id() : "";
    }
    template <class T>
    void Clear(int times) {
        T& piece = SceneObject::Create("Piece").Add<T>();
        for (int i = 0; i < times; ++i) events->Emit(GameEventType::PieceCleared, static_cast<TWPiece&>(piece));
    }

    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<InventoryManager> inventory = std::make_shared<InventoryManager>(settings);
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(
        R"({"AchievementsConfig": {"Rewards": [{"ID": "BallsLeft10", "Rewards": [
            {"Type": "Coin", "Amount": 60}, {"Type": "Coin", "Amount": -5}]}]}})");
    std::shared_ptr<IGameEventManager> events = GameEventsSystemBuilder().Build().gameEventManager;
    std::shared_ptr<AchievementsManager> manager = std::make_shared<AchievementsManager>(
        *events, std::make_shared<AchievementsHelper>(), ConfigGetter<AchievementsConfig>(configuration), settings);
};

}  // namespace

TEST_F(AchievementsTest, EachCountsInItsOwnWay) {
    for (const int left : {7, 3}) Tell(GameEventType::MovesLeftAfterLevel30, left);
    EXPECT_EQ(Progress("BallsLeft10"), 3);
    EXPECT_FALSE(IsDone("BallsLeftOne"));  // more is no feat
    for (const int left : {12, 1}) Tell(GameEventType::MovesLeftAfterLevel30, left);
    EXPECT_TRUE(IsDone("BallsLeft10"));  // 12 balls fulfil this one, and it stays fulfilled
    EXPECT_TRUE(IsDone("BallsLeftOne"));

    Clear<CloudPiece>(14);
    Clear<MetalPiece>(2);
    EXPECT_EQ(Progress("ClearCloud15"), 14);
    EXPECT_EQ(Progress("DropMetal10"), 2);
    EXPECT_FALSE(IsDone("ClearCloud15"));
    Clear<CloudPiece>(2);
    EXPECT_TRUE(IsDone("ClearCloud15"));
    EXPECT_EQ(manager->GetTotalUnclaimedAchievements(), 3);
}

TEST_F(AchievementsTest, TwoDevicesKeepTheBetterOfBoth) {
    AchievementsManager::PersistableState here, there;
    here.SetProgress("Stars30", 4);
    here.SetProgress("Stars90", 8);
    there.SetProgress("Stars30", 9);
    there.SetClaimed("Swaps25");
    here.MergeFromOther(there, nullptr);
    EXPECT_EQ(here.GetProgress("Stars30"), 9);
    EXPECT_EQ(here.GetProgress("Stars90"), 8);
    EXPECT_TRUE(here.IsClaimed("Swaps25"));
}

TEST_F(AchievementsTest, ARewardIsGivenOnceAndWhatIsNearestComesFirst) {
    auto& state = settings->GetSettings<AchievementsManager::PersistableState>();
    state.SetProgress("BallsLeft10", 10);
    state.SetProgress("CatBlue10", 5);
    state.SetProgress("CatRed10", 9);
    state.SetProgress("Stars30", 30);
    state.SetClaimed("Stars30");
    auto view = views.ShowView<AchievementsView>();
    std::vector<std::string> order;
    for (AchievementItem* item : view->Owner().Find("List")->GetAllInTree<AchievementItem>(true))
        order.push_back(item->Owner().Name());
    ASSERT_EQ(order.size(), manager->GetAllAchievements().size());
    EXPECT_EQ(std::vector(order.begin(), order.begin() + 3),
              (std::vector<std::string>{"BallsLeft10", "CatRed10", "CatBlue10"}));
    EXPECT_EQ(order.back(), "Stars30");

    const auto before = inventory->GetState();
    SceneObject& row = view->Owner().GetInTree<AchievementItem>()->Owner();
    for (int i = 0; i < 3; ++i) row.Send("ClaimClicked");
    EXPECT_EQ(inventory->Coins(), 60);               // the coins are given at once, although they still fly
    const auto otherDevice = inventory->GetState();  // another device, on which the player has claimed the same reward
    inventory->GetState().MergeFromOther(otherDevice, &before);
    EXPECT_EQ(inventory->Coins(), 60);
    EXPECT_EQ(manager->GetTotalUnclaimedAchievements(), 0);
    Seconds(4);
    row.Send("ClaimClicked");
    EXPECT_EQ(inventory->Coins(), 60);
    EXPECT_FALSE(UICamera::InputDisabled());
    EXPECT_TRUE(row.Find("Tick")->IsActive());

    // The next one he claims on another device, of which this one hears while the list is open.
    state.SetProgress("CatRed10", 10);
    SceneObject& next = views.ShowView<AchievementsView>()->Owner().GetInTree<AchievementItem>()->Owner();
    state.SetClaimed("CatRed10");
    EXPECT_TRUE(next.Find("Claim")->IsActive());
    next.Send("ClaimClicked");
    EXPECT_FALSE(next.Find("Claim")->IsActive());
    EXPECT_TRUE(next.Find("Tick")->IsActive());
}

TEST_F(AchievementsTest, NoticesComeOneAfterTheOtherAndDisturbNobody) {
    SceneObject& map = SceneObject::Create("Map");
    map.Add<UIElement>().SetSize({640, 960});
    map.Add<LivesBar>();
    views.ShowViewInstance(map.Add<UIView>());
    const LivesOverlay& bar = *map.Need<UIView>().ObtainOverlay<LivesOverlay>();
    Tell(GameEventType::MovesLeftAfterLevel30, 12);
    Tell(GameEventType::TotalStarsEarned, 40);
    Seconds(1);
    EXPECT_EQ(Shown(), "BallsLeft10");
    EXPECT_TRUE(bar.OnLifeButtonClicked) << "the map keeps the focus";

    const UIViewState dialog = views.ShowView<MessageBoxView>(std::string("Ahoy"), std::string("!"), std::string("OK"));
    Seconds(1);
    EXPECT_EQ(Shown(), "BallsLeft10");
    EXPECT_FALSE(bar.OnLifeButtonClicked);
    Input::Press(Key::Escape);
    Input::Release(Key::Escape);
    Input::NextFrame();
    Frames(1);
    Input::NextFrame();
    EXPECT_TRUE(dialog.View()->IsClosing()) << "the back key belongs to the dialog";
    Seconds(1);
    EXPECT_TRUE(bar.OnLifeButtonClicked);
    Seconds(2);
    EXPECT_EQ(Shown(), "Stars30");
    Seconds(5);
    EXPECT_EQ(Shown(), "");
}
