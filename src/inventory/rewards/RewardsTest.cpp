#include <gtest/gtest.h>

#include "base/Log.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/audio/AudioDevice.h"
#include "engine/scene/Scene.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/CurrencyOverlay.h"
#include "inventory/InventoryManager.h"
#include "inventory/LivesOverlay.h"
#include "inventory/PretendLives.h"
#include "inventory/RewardView.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "ui/UICamera.h"

namespace {

// A screen without a window, with or without a coin bar of its own.
class Screen final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};

struct RewardsTest : testing::Test {
    static constexpr float frame = 1.0f / 32;

    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> inventory;
    Scene scene;
    Handle<Screen> screen;

    RewardsTest() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        UIViewManager::CreateInstance();
        SceneObject& object = SceneObject::Create("Screen");
        object.Add<UIElement>().SetSize({640, 960});
        screen = &object.Add<Screen>();
        UIViewManager::Instance().ShowViewInstance(*screen, {});
    }

    static std::string Coins() {
        const auto* bar = UIViewManager::Instance().FindOverlay<CurrencyOverlay>();
        return bar ? bar->coinButton->Owner().Find("Amount")->Need<UILabel>().Text() : "no bar";
    }
    UIViewStateGeneric<RewardView> Give(std::vector<ItemAmount> rewards) {
        for (const ItemAmount& reward : rewards) inventory->Add(reward.ItemId, reward.Amount, "gift");
        return UIViewManager::Instance().ShowView<RewardView>(RewardView::Input{"Well done!", std::move(rewards)});
    }
    // The seconds until the view has gone.
    float WatchUntilClosed(const UIViewStateGeneric<RewardView>& view, const std::function<void()>& watch = {}) {
        float seconds = 0;
        for (; view.ClosingNumber() < 0 && seconds < 20; seconds += frame) {
            scene.Frame(frame);
            if (watch) watch();
        }
        return seconds;
    }
};

}  // namespace

TEST_F(RewardsTest, CountUpWhileTheyFly) {
    inventory->AddCoins(100, {});
    const auto view = Give({{InventoryItem::Coin, 25}, {InventoryItem::BoosterShield, 2}});
    std::vector<int> shown;
    std::size_t coins = 0;
    const float seconds = WatchUntilClosed(view, [&] {
        if (Coins() == "no bar") return;
        const int amount = std::stoi(Coins());
        if (shown.empty() || shown.back() != amount) shown.push_back(amount);
        if (auto* animator = scene.FindFirst<CoinsAnimator>())
            coins = std::max(coins, animator->Owner().Children().size() - 1);  // one child is the template
    });
    EXPECT_EQ(view.ClosingNumber(), 0);
    EXPECT_NEAR(seconds, 4, 0.4f);  // and it came and went
    EXPECT_EQ(coins, 10u);
    EXPECT_EQ(shown.front(), 100);
    EXPECT_EQ(shown.back(), 125);
    EXPECT_TRUE(std::ranges::is_sorted(shown));
    EXPECT_GT(shown.size(), 5u);
    EXPECT_FALSE(UICamera::InputDisabled());
}

// The rewards contain one item on several lines, as configurations may.
TEST_F(RewardsTest, OfOneKindCountOnFromEachOther) {
    inventory->AddCoins(100, {});
    const auto view = Give({{InventoryItem::Coin, 20}, {InventoryItem::TicketGold, 2}, {InventoryItem::Coin, 30}});
    std::vector<int> shown;
    WatchUntilClosed(view, [&] {
        if (Coins() != "no bar") shown.push_back(std::stoi(Coins()));
    });
    EXPECT_EQ(shown.front(), 100);
    EXPECT_EQ(shown.back(), 150);
    EXPECT_TRUE(std::ranges::is_sorted(shown));
}

TEST_F(RewardsTest, TellTheTruthWhenTheyAreCut) {
    for (const bool hasBar : {false, true}) {
        SCOPED_TRACE(hasBar);
        inventory->SetAmount(InventoryItem::Coin, 100, {});
        if (hasBar) screen->ObtainOverlay<CurrencyOverlay>();
        Give({{InventoryItem::Coin, 25}});
        for (int i = 0; i < 40; ++i) scene.Frame(frame);
        EXPECT_TRUE(UICamera::InputDisabled());
        UIViewManager::Instance().CloseAll({screen.Get()});
        if (!hasBar) screen->ObtainOverlay<CurrencyOverlay>();
        scene.Frame(frame);
        scene.Frame(frame);
        EXPECT_EQ(Coins(), "125");
        EXPECT_FALSE(UICamera::InputDisabled());
        EXPECT_FALSE(scene.FindFirst<CoinsAnimator>()->IsAnimating());
        EXPECT_EQ(UIViewManager::Instance().StackCount(), 1);
        screen->ReleaseOverlay<CurrencyOverlay>();
    }
    // The game ends in the middle of the flight. The coins are stored already, and only once.
    Give({{InventoryItem::Coin, 25}});
    for (int i = 0; i < 40; ++i) scene.Frame(frame);
    UserSettingsManager restarted(0, nullptr, nullptr);
    EXPECT_EQ(restarted.GetSettings<InventoryManager::PersistableState>().items["Coin"], 150);
}

// The bars are kept for the next screen.
TEST_F(RewardsTest, LeaveTheBarsAsTheyWere) {
    screen->ObtainOverlay<CurrencyOverlay>()->coinButton->PauseRefreshingCoins(true);
    screen->ReleaseOverlay<CurrencyOverlay>();
    inventory->AddCoins(7, {});
    screen->ObtainOverlay<CurrencyOverlay>();
    scene.Frame(frame);
    EXPECT_EQ(Coins(), "7");

    inventory->Add(InventoryItem::Life, 5, {});
    auto* lives = screen->ObtainOverlay<LivesOverlay>();
    const Handle<SceneObject> bar = &lives->lifeBar->Owner();
    lives->GiveLife(vec3(0), 1, 0.5f);
    for (int i = 0; i < 20; ++i) scene.Frame(frame);
    EXPECT_GT(bar->LocalScale().x, 1.05f);
    screen->ReleaseOverlay<LivesOverlay>();
    EXPECT_EQ(screen->ObtainOverlay<LivesOverlay>()->lifeBar->Owner().LocalScale(), vec3(1));
}

TEST_F(RewardsTest, LivesAreFullOnceTheirHeartsHaveLanded) {
    ManagerRepository repository;
    const auto lives = std::make_shared<PretendLives>();
    lives->secondsToNext = 90;
    repository.Register<ILivesManager>(lives);
    auto* bar = screen->ObtainOverlay<LivesOverlay>();
    const auto& time = bar->lifeBar->Owner().Find("Time")->Need<UILabel>();
    scene.Frame(frame);
    EXPECT_EQ(time.Text(), "01:30");
    inventory->Add(InventoryItem::Life, 5, {});
    lives->secondsToNext = 0;
    bar->GiveLife(vec3(0), 5, 0.5f);
    scene.Frame(frame);
    EXPECT_EQ(time.Text(), "01:30");
    while (bar->heartAnimator->IsAnimating()) scene.Frame(frame);
    scene.Frame(frame);
    EXPECT_EQ(time.Text(), "Full");
}

TEST_F(RewardsTest, TheirBarsAreButtons) {
    const AudioDevice device(AudioDevice::Output::Silent);
    auto* coins = screen->ObtainOverlay<CurrencyOverlay>();
    coins->Owner().Send("CoinButtonClicked");
    EXPECT_FALSE(scene.Find("ButtonNormal")) << "nothing happens here";
    int clicks = 0;
    coins->OnCoinButtonClicked = [&] { ++clicks; };
    for (int i = 0; i < 2; ++i) coins->Owner().Send("CoinButtonClicked");
    EXPECT_TRUE(scene.Find("ButtonNormal"));
    EXPECT_EQ(clicks, 1) << "a double click";
    for (int i = 0; i < 20; ++i) scene.Frame(frame);
    coins->Owner().Send("CoinButtonClicked");
    EXPECT_EQ(clicks, 2);
}

TEST_F(RewardsTest, UnlimitedLivesAreSeenFromTheirLandingOn) {
    ManagerRepository repository;
    const auto lives = std::make_shared<PretendLives>();
    lives->secondsOfUnlimited = 3600;
    repository.Register<ILivesManager>(lives);
    screen->ObtainOverlay<LivesOverlay>();  // the screen below knows of them at once
    scene.Frame(frame);
    const auto view = Give({{InventoryItem::UnlimitedLives, 3600}, {InventoryItem::Coin, 25}});
    std::vector<std::string> shown;
    bool haveFlown = false;
    WatchUntilClosed(view, [&] {
        const auto* bar = UIViewManager::Instance().FindOverlay<LivesOverlay>();
        if (Coins() != "0" || !bar) return;  // the coins come next
        const std::string& time = bar->lifeBar->Owner().Find("Time")->Need<UILabel>().Text();
        if (shown.empty() || shown.back() != time) shown.push_back(time);
        const bool areFlying = bar->heartAnimator->IsAnimating();
        haveFlown = haveFlown || areFlying;
        EXPECT_EQ(time != "Full", haveFlown && !areFlying);
    });
    EXPECT_EQ(shown, (std::vector<std::string>{"Full", "01:00:00"}));

    lives->secondsOfUnlimited = 2 * 3600;  // with those that ran before
    WatchUntilClosed(Give({{InventoryItem::Life, 2}, {InventoryItem::UnlimitedLives, 3600}}), [&] {
        if (const auto* bar = UIViewManager::Instance().FindOverlay<LivesOverlay>())
            EXPECT_TRUE(bar->lifeBar->Owner().Find("Heart/Unlimited")->IsActive());
    });
}

// A grid in a view of its own goes on when that view is closed too early.
TEST_F(RewardsTest, ArriveWithoutTheViewThatTheyCameFrom) {
    Log::Capture log;
    const auto view = UIViewManager::Instance().ShowView<GenericRewardGridView>(std::vector<ItemAmount>());
    auto* grid = scene.FindFirst<SagaRewardGrid>();
    grid->Initialize({{InventoryItem::TicketGold, 2}, {InventoryItem::BoosterShield, 2}, {InventoryItem::Coin, 5}},
                     true);
    const auto animation = Fiber::Run(grid->Animate(false, false));
    scene.Frame(frame);
    view->Owner().Destroy();
    for (int i = 0; i < 150; ++i) scene.Frame(frame);
    EXPECT_FALSE(UICamera::InputDisabled());
    EXPECT_TRUE(animation->IsTerminated());
    EXPECT_EQ(log.Text(), "");
}

TEST_F(RewardsTest, ManyOfThemKeepTheirOrderAndDoNotTakeLong) {
    const Log::Capture complaints;
    std::vector<ItemAmount> rewards;
    for (const InventoryItem& item : InventoryItem::All()) {
        if (rewards.size() < 11) rewards.push_back({item, 3000});
    }
    rewards.push_back({"Unknown", 1});
    const auto view = Give(rewards);
    auto* grid = scene.FindFirst<SagaRewardGrid>();
    std::vector<vec2> places;
    for (const auto& slot : grid->Slots()) places.push_back(vec2(slot.object->Owner().LocalPosition()));
    EXPECT_TRUE(std::ranges::is_sorted(places, [](vec2 a, vec2 b) { return a.y > b.y || (a.y == b.y && a.x < b.x); }));
    EXPECT_EQ(std::ranges::count(places, places[0].y, &vec2::y), 4);
    EXPECT_LT(WatchUntilClosed(view), 5);  // and it came and went
}

TEST_F(RewardsTest, OfAnUnknownKindHaveNoTitle) {
    const Log::Capture complaints;
    SceneObject& object = SceneObject::Create("Reward");
    auto& reward = object.Add<RewardItem>();
    reward.icon = &object.Add<UISprite>();
    reward.title = &SceneObject::Create("Title", &object).Add<UILabel>();
    reward.Show({InventoryItem::Coin, 5});
    EXPECT_EQ(reward.title->Text(), "Coins");
    reward.Show({"Newer", 5});
    EXPECT_EQ(reward.title->Text(), "");
}

TEST_F(RewardsTest, FitWhereRoomIsScarce) {
    constexpr vec2 area(108, 80), item(54, 62);
    SceneObject& object = SceneObject::Create("Prizes", &screen->Owner());
    object.Add<UIElement>().SetSize(area);
    auto& layout = object.Add<UIGridLayout>();
    layout.maxElementSize = item, layout.centerCells = true;
    auto& grid = object.Add<SagaRewardGrid>();
    grid.itemArea = &layout;
    for (const std::size_t count : {1, 6, 3, 2}) {  // a row of a list shows one player after another
        grid.Clear();
        grid.InitializeToFit(std::vector<ItemAmount>(count, {InventoryItem::Coin, 500}));
        const vec2 size = item * vec2(object.LocalScale());
        EXPECT_GT(object.LocalScale().x, count < 3 ? 0.99f : 0.6f) << count;
        for (const auto& slot : grid.Slots()) {
            const vec2 place = slot.object->Owner().Position() - object.Position();
            EXPECT_TRUE(glm::all(glm::lessThanEqual(glm::abs(place) + size / 2.0f, area / 2.0f + 0.1f))) << count;
            for (const auto& other : grid.Slots()) {
                if (&other == &slot) continue;
                const vec2 apart = glm::abs(slot.object->Owner().Position() - other.object->Owner().Position());
                EXPECT_TRUE(apart.x > size.x - 0.1f || apart.y > size.y - 0.1f) << count;
            }
        }
    }
}

TEST_F(RewardsTest, StandInOneRowAlsoWhereFewerStoodBefore) {
    SceneObject& object = SceneObject::Create("Prizes", &screen->Owner());
    object.Add<UIElement>().SetSize({480, 160});
    auto& layout = object.Add<UIGridLayout>();
    layout.numColums = 4;
    auto& grid = object.Add<SagaRewardGrid>();
    grid.itemArea = &layout;
    for (const int count : {2, 3}) {  // the chests of two days
        grid.Clear();
        grid.InitializeInRows(std::vector<ItemAmount>(static_cast<std::size_t>(count), {InventoryItem::Coin, 5}));
        EXPECT_EQ(layout.numColums, count);
    }
}

TEST_F(RewardsTest, WithoutAnyTheViewClosesAtOnce) {
    const auto view = UIViewManager::Instance().ShowView<GenericRewardGridView>(std::vector<ItemAmount>());
    for (int i = 0; i < 40; ++i) scene.Frame(frame);
    EXPECT_EQ(view.ClosingNumber(), 0);
}
