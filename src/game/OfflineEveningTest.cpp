// A player's evening without any server, on the game's own levels, from the first start to the next day. After each
// stage he owns what he should, and each start finds it as it was.
#include <set>

#include "base/SystemClock.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettings.h"
#include "engine/device/NativeAlert.h"
#include "engine/input/Input.h"
#include "game/TestBoots.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/screen/GameView.h"
#include "levels/IMainProgression.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "map/GateManager.h"
#include "map/hud/MainMapButtonsView.h"
#include "shop/IShopManager.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

struct OfflineEvening : RestartedGame<Boot> {
    OfflineEvening() {
        size = {135, 240};
        Start();
    }
    ~OfflineEvening() override {
        End();
        NativeAlert::SetPresenter(presenter);
    }

    // After a while, in which nothing but lives may come.
    void StartAgain(std::chrono::seconds later = {}) {
        const std::string belongings = Belongings();
        const int lives = Amount(InventoryItem::Life);
        End();
        SystemClock::LetPass(later);
        Start();
        Play("await IntroView\nawait Play/Button\nseconds 1\ntap Play/Button\nawait MainMapButtonsView");
        EXPECT_EQ(Belongings(), belongings);
        EXPECT_EQ(Amount(InventoryItem::Life), later > std::chrono::hours(3) ? 5 : lives);
        ComeToMap();
    }

    // Waits for the map, and closes all news there.
    void ComeToMap() {
        if (HasFatalFailure()) return;
        Play("await MainMapButtonsView");
        const UIViewManager& views = UIViewManager::Instance();
        for (int quietSeconds = 0, seconds = 0; quietSeconds < 3; ++seconds) {
            ASSERT_LT(seconds, 60) << fmt::format("over the map stays: {}", fmt::join(views.GetViewNameStack(), " "));
            Play("seconds 1");
            const bool isMap = dynamic_cast<MainMapButtonsView*>(views.GetTopLayerView());
            quietSeconds = isMap && !UICamera::InputDisabled() ? quietSeconds + 1 : 0;  // it may still travel
            if (isMap || seconds % 4 != 3) continue;
            const bool isPresent = views.GetTopLayerView()->Owner().Name() == "PiggyBankView";
            Play(isPresent ? "tap PiggyBankView/Open" : "key back");
        }
    }
    void BeginLevel() {
        Play(
            "tap Deck/Play\nawait LevelStartView\nseconds 1\ntap LevelStartDialog_instance/Play\nawait "
            "GameView\nseconds 7");
    }
    // Plays the level with a single ball, which can't win it.
    void LoseLevel() {
        auto& balls = UIViewManager::Instance().FindView<GameView>()->Session().BallQueue();
        balls.SetBallsLeft(1);
        Play("play\nawait OutOfMovesView\nseconds 1");
    }

    int Amount(InventoryItem item) const { return Get<IInventoryManager>()->GetAmount(item); }
    int Level() const { return Get<IMainProgression>()->GetFarthestUnlockedLevelHumanNumber(); }
    // The levels that he has won, and all items but lives.
    std::string Belongings() const {
        std::string all = Get<IUserSettings>()->GetPrivateSettings()["le"].Write();
        for (const InventoryItem& item : InventoryItem::All())
            if (item != InventoryItem::Life) all += fmt::format("\n{} {}", Amount(item), item.Text());
        return all;
    }

    // The player says yes to whatever the device asks, such as the store.
    const NativeAlert::Presenter presenter =
        NativeAlert::SetPresenter([](const NativeAlert& alert) { alert.answered(0); });
};

}  // namespace

TEST_F(OfflineEvening, LeavesThePlayerWhatIsHis) {
    // The first start
    Play("await Play/Button\ntap Play/Button\nawait Skip\ntap Skip\nawait GameView\nplay\nawait MainMapButtonsView");
    ComeToMap();
    EXPECT_EQ(Level(), 2);
    StartAgain();

    // A level is won.
    BeginLevel();
    Play("play\nawait Below/Buttons/Center/Next\nseconds 1\ntap Below/Buttons/Center/Next");
    ComeToMap();
    EXPECT_EQ(Level(), 3);
    EXPECT_EQ(Amount(InventoryItem::Life), 5);

    // Coins are bought, once.
    int coins = Amount(InventoryItem::Coin);
    ManagerRepository::Get<IShopViewHelper>()->ShowShopView(0);
    Play("await ShopView\nseconds 2\nmissing ShopItemBundlePack2");  // he doesn't know its boosters yet
    Play("tap ShopItemCoinPack1/Price\nseconds 3");
    const int bought = Amount(InventoryItem::Coin) - coins;
    EXPECT_GT(bought, 0);
    ComeToMap();
    StartAgain();

    // A level is lost, bought on, and lost again. This one teaches nothing.
    Get<IMainProgression>()->Developer_CompleteLevels(6, 2, true);
    ComeToMap();
    const int level = Level();
    coins = Amount(InventoryItem::Coin);
    BeginLevel();
    LoseLevel();
    Play("tap OutOfMovesView/Buy\nseconds 4\nmissing OutOfMovesView");
    EXPECT_LT(Amount(InventoryItem::Coin), coins);
    EXPECT_EQ(Amount(InventoryItem::Life), 5);
    coins = Amount(InventoryItem::Coin);
    LoseLevel();
    Play("tap GiveUp\nseconds 1\ntap GiveUp\nawait LevelStartView\nseconds 1\nkey back");
    ComeToMap();
    EXPECT_EQ(Amount(InventoryItem::Coin), coins);
    EXPECT_EQ(Amount(InventoryItem::Life), 4);
    EXPECT_EQ(Level(), level);

    // Without lives he waits for the next one.
    Get<IInventoryManager>()->Consume(InventoryItem::Life, 4, "test");
    Play("tap Deck/Play\nseconds 2");
    ComeToMap();
    SystemClock::LetPass(std::chrono::minutes(31));
    Play("seconds 1");
    EXPECT_EQ(Amount(InventoryItem::Life), 1);

    // The gate behind the last island gives him a present, and shows his keys.
    Get<IMainProgression>()->Developer_CompleteLevels(19, 2, true);
    StartAgain();
    EXPECT_TRUE(Get<GateManager>()->AddKey({}));
    Play("expect GateDot/Closed/Keys");
    coins = Amount(InventoryItem::Coin);
    Play("tap Deck/Play\nawait GateRewardView\nseconds 4\ntap GateRewardView/Claim\nseconds 3");
    EXPECT_GT(Amount(InventoryItem::Coin), coins);
    ComeToMap();
    EXPECT_EQ(Level(), 21);

    // The player takes a booster into a level, and the game is closed in the middle of it.
    const auto helpers = [this] {
        return Amount(InventoryItem::BoosterShield) + Amount(InventoryItem::BoosterSuperAim) +
               Amount(InventoryItem::BoosterSuperQueue);
    };
    Get<IInventoryManager>()->Add(InventoryItem::BoosterSuperAim, 2, "test");
    const int helpersBefore = helpers();
    Play("tap Deck/Play\nawait LevelStartView\nseconds 1");
    Play("tap Booster1\nseconds 1\ntap LevelStartDialog_instance/Play\nawait GameView\nseconds 9");
    EXPECT_EQ(helpers(), helpersBefore - 1);
    StartAgain();
    StartAgain(std::chrono::hours(24));
    EXPECT_EQ(Level(), 21);
}

TEST_F(OfflineEvening, BringsEventsThatComeAndEnd) {
    Play("await Play/Button\ntap Play/Button\nawait Skip\ntap Skip\nawait GameView\nplay\nawait MainMapButtonsView");
    ComeToMap();
    Get<IMainProgression>()->Developer_CompleteLevels(25, 2, true);
    std::set<std::string> seen, own;  // by their types
    for (int day = 0; day < 7; ++day) {
        End();
        SystemClock::LetPass(std::chrono::hours(24));
        Start();
        Play("await IntroView\nawait Play/Button\nseconds 1\ntap Play/Button");
        ComeToMap();
        own.clear();
        for (const FeatureInstance& event : Get<IFeatureManager>()->GetAllActivatedFeatures()) {
            const FeatureData& planned = event->GetFeatureData();
            seen.insert(planned.IsLocal() ? "own " + planned.Type : planned.Type);
            if (planned.IsLocal()) own.insert(planned.Type);
        }
    }
    for (const char* type : {"own hot-streak", "own find-the-difference", "season-pass"})
        EXPECT_TRUE(seen.contains(type)) << type;
    EXPECT_TRUE(seen.contains("treasure-hunt") || seen.contains("slides-and-ladders") ||
                seen.contains("one-life-challenge"))
        << "no map at the weekend";
    EXPECT_EQ(own.size(), 0) << "they have ended: " << fmt::format("{}", fmt::join(own, " "));

    // One begins each Friday. The player doesn't pause for it.
    using namespace std::chrono;
    const auto tomorrow = floor<days>(SystemClock::Now()) + days(1), friday = tomorrow + (Friday - weekday(tomorrow));
    SystemClock::LetPass(floor<seconds>(friday - SystemClock::Now()) - minutes(10));
    Input::MovePointer(Input::PointerPosition() + vec2(1));
    ComeToMap();
    SystemClock::LetPass(minutes(20));
    UIViewManager::Instance().onFadedToBlack.Raise();  // as before each level
    const auto features = Get<IFeatureManager>();
    EXPECT_TRUE(std::ranges::any_of(features->GetAllFeatureHandlers(), [&](const auto& handler) {
        const auto planned = features->GetFeatures(*handler);
        return !planned.empty() && planned.front().StartUnixTime == friday.time_since_epoch() / seconds(1);
    }));
}
