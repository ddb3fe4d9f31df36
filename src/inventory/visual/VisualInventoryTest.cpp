#include <gtest/gtest.h>

#include "base/TypeRegistry.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "inventory/VisualInventorySystemBuilder.h"
#include "inventory/VisualTransactions.h"
#include "platform/PlatformSystemBuilders.h"
#include "ui/UILabel.h"

namespace {

struct Controller final : IUIController {
    Routine FadeCameraFrontFill(float, float) override { co_return; }
    float FrontFill() const override { return 0; }
    void SetFrontFill(float) override {}
    UICamera* GetCameraFromView(const UIView&) const override { return nullptr; }
    UIView* TopView() const override { return nullptr; }
    bool AnyViewsAnimating() const override { return false; }
    UIViewState Show(UIView& view) override { return UIViewState(view); }
};

struct NoUnlimitedItems final : IUnlimitedItems {
    int GetTimeLeftInSeconds(InventoryItem) const override { return 0; }
    bool IsUnlimitedType(InventoryItem item) const override { return UnlimitedItemsProvider().IsUnlimitedType(item); }
    InventoryItem GetCorrespondingNonUnlimitedItem(InventoryItem item) const override {
        return UnlimitedItemsProvider().GetCorrespondingNonUnlimitedItem(item);
    }
};

struct WinsWhileItGoes final : Component {
    static void Describe(auto& type) { type.template Extends<Component>(); }
    void Destroyed() override { EXPECT_NO_THROW(store->AddCoins(5, {})); }
    std::shared_ptr<InventoryManager> store;
};

// A screen that collects coins, without a window.
struct VisualInventoryTest : testing::Test {
    Scene scene;
    std::shared_ptr<Controller> controller = std::make_shared<Controller>();
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> store;
    std::shared_ptr<IVisualInventory> shown;
    std::vector<int> coins;
    UIView* screen = nullptr;

    VisualInventoryTest() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        store = std::make_shared<InventoryManager>(settings);
        store->AddCoins(200, {});
        shown = VisualInventorySystemBuilder({store, std::make_shared<NoUnlimitedItems>(), controller})
                    .Build()
                    .visualInventory;
        shown->visualInventoryChanged.SubscribeForever([this](InventoryItem item) {
            const int amount = shown->GetVisualAmount(item);
            if (item == InventoryItem::Coin && (coins.empty() || coins.back() != amount)) coins.push_back(amount);
        });
        SceneObject& object = SceneObject::Create("Screen");
        screen = &object.Add<UIView>();
        SceneObject::Create("Coins", &object).Add<InventoryCollectTarget>().typeToCollect = InventoryItem::Coin;
        controller->ViewCreated.Raise(*screen);
    }

    int Shown() const { return shown->GetVisualAmount(InventoryItem::Coin); }
    void Run(Routine routine, int frames = 200) {
        const auto fiber = Fiber::Run(std::move(routine));
        for (int i = 0; i < frames && !fiber->IsTerminated(); ++i) scene.Frame(1.0f / 32);
        fiber->Terminate();
    }
    static vec3 Middle(InventoryItem) { return vec3(0); }
};

}  // namespace

TEST_F(VisualInventoryTest, CountsUpWithEachPictureThatLands) {
    InventoryTransaction transaction(store, shown);
    transaction.Add({{InventoryItem::Coin, 30}, {InventoryItem::Coin, 20}}, "gift");
    EXPECT_EQ(transaction.GetItems(), (std::vector<ItemAmount>{{InventoryItem::Coin, 50}}));
    EXPECT_EQ(store->Coins(), 250);
    EXPECT_EQ(Shown(), 200);
    Run(transaction.Animate(&Middle));
    EXPECT_EQ(coins, (std::vector<int>{200, 210, 220, 230, 240, 250}));
    store->ConsumeCoins(1, {});
    EXPECT_EQ(Shown(), 249);
}

TEST_F(VisualInventoryTest, ShowsTheTruthAfterATransactionThatWasCutOrNeverSeen) {
    for (const int frames : {-1, 0, 20}) {
        SCOPED_TRACE(frames);
        const int before = store->Coins();
        {
            store->AddCoins(50, {});
            VisualInventoryDeltaValuesTransaction transaction(shown);
            transaction.Add({{InventoryItem::Coin, 50}}, "gift");
            EXPECT_EQ(Shown(), before);
            if (frames >= 0) Run(transaction.Animate(&Middle), frames);
        }
        EXPECT_EQ(Shown(), before + 50);
        EXPECT_EQ(coins.back(), before + 50);
        scene.Frame(1.0f / 32);
        EXPECT_FALSE(scene.Find("Screen/flyingSprite"));
        EXPECT_FALSE(UICamera::InputDisabled());
    }
}

TEST_F(VisualInventoryTest, TellsOfTheFirstOfAKindToo) {
    std::vector<int> keys;
    shown->visualInventoryChanged.SubscribeForever([&](InventoryItem item) {
        if (item == InventoryItem("Key")) keys.push_back(shown->GetVisualAmount(item));
    });
    InventoryTransaction(store, shown).Add({{"Key", 1}}, "gift");
    EXPECT_EQ(keys, (std::vector<int>{0, 1}));
}

TEST_F(VisualInventoryTest, FollowsTheStoreAsLongAsAnAnimatorLives) {
    auto animator = shown->CreateAnimator([](InventoryItem item, int) { return item == InventoryItem::Coin; });
    store->AddCoins(7, {});
    store->Add(InventoryItem::Life, 1, {});
    EXPECT_EQ(Shown(), 200);
    Run(animator->Animate(&Middle));
    EXPECT_EQ(Shown(), 207);
    store->ConsumeCoins(100, {});
    animator.reset();
    EXPECT_EQ(Shown(), 107);
    EXPECT_EQ(coins.back(), 107);
    EXPECT_EQ(shown->GetVisualAmount(InventoryItem::Life), 1);

    controller->ViewDestroyed.Raise(*screen);  // nowhere to fly to: it is there at once
    InventoryTransaction transaction(store, shown);
    transaction.Add({{InventoryItem::Coin, 3}}, "gift");
    Run(transaction.Animate(&Middle), 3);
    EXPECT_EQ(Shown(), 110);
}

TEST_F(VisualInventoryTest, LeavesLabelsAloneThatGoWithTheSameScreen) {
    TypeRegistry::Add(MakeTypeModule<WinsWhileItGoes>("visual inventory test"));
    LocalizationSystemBuilder({std::make_shared<StringFormattingOptions>()}).Build();
    SceneObject& amount = SceneObject::Create("Amount", &screen->Owner());
    amount.Add<UILabel>();
    auto& label = amount.Add<InventoryLabel>();
    label.inventoryType = InventoryItem::Coin;
    label.StartListen(shown);
    SceneObject::Create("Flight", &screen->Owner()).Add<WinsWhileItGoes>().store = store;
    screen->Owner().Destroy();
    scene.Frame(1.0f / 32);
    EXPECT_EQ(Shown(), 205);
}
