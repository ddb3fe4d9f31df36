// Money that is never lost: the purchase engine together with the pretended store, whatever happens to the game.
#include <gtest/gtest.h>
#include <unistd.h>

#include "base/Log.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/device/NativeAlert.h"
#include "engine/scene/Scene.h"
#include "game/GameTypes.h"
#include "game/standins/OfflineStore.h"
#include "inventory/InventoryManager.h"
#include "platform/ActivityManager.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "runtime/Files.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/InAppPurchaseSystemBuilder.h"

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

    int Amount(const PurchaseEventData& purchase) const {
        for (const auto& product : products->GetConfigDefinedProducts()) {
            if (product->Identifier() == purchase.ProductIdentifier) return product->Amount();
        }
        return 0;
    }
    bool IsPurchaseRelevantForObserver(const PurchaseEventData& purchase) const override {
        return Amount(purchase) > 0;
    }
    void GivePurchaseRewards(const PurchaseEventData& purchase) override {
        inventory->AddCoins(Amount(purchase), purchase.ProductIdentifier);
    }
    std::optional<CompletedDeferredPurchase> GetCompletedPurchaseInfo(
        const PurchaseEventData& purchase) const override {
        return CompletedDeferredPurchase{.IAPIdentifier = purchase.ProductIdentifier,
                                         .RewardsGiven = {{InventoryItem::Coin, Amount(purchase)}}};
    }
};

struct Dialogs final : IDialogViewProvider {
    int shown = 0;
    UIViewState ShowProgressView(std::string) override {
        ++shown;
        return UIViewState(SceneObject::Create("Progress").Add<UIView>());
    }
    UIViewState ShowMessageBox(std::string, std::string, std::string, std::string) override {
        return ShowProgressView({});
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
    InAppPurchaseSystem system;

    explicit GameRun(const Files::Path& folder, bool isBooted = true) {
        VantrelPlayerPrefs::Open(folder / "preferences");
        VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
        const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        billing = std::make_shared<OfflineStore>(folder / "store.json", configuration);
        system = InAppPurchaseSystemBuilder(
                     configuration, settings, analytics, dialogs,
                     std::shared_ptr<IApplicationLifeCycleEvents>(std::shared_ptr<void>(), &lifeCycle),
                     std::make_shared<ExternalAnalytics>(), std::make_shared<SystemInfo>(),
                     std::make_shared<ConstantsProvider>(ConstantsProvider::Constants{{"ANDROID_PUBLIC_KEY", "key"}}),
                     billing)
                     .Build();
        const auto observer = std::make_shared<LateCoins>();
        observer->products = system.Products;
        observer->inventory = inventory;
        system.DeferredPurchaseNotifier->Register(observer);
        if (isBooted) lifeCycle.BootWasCompleted();
    }
    ~GameRun() { VantrelPlayerPrefs::Open({}); }  // without a last word, as when it is killed

    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame(1.0f / 32);
    }
    // What a shop does.
    Routine Buy(std::string product, EnumeratorResult<PurchaseResult> result) {
        const auto inventory = this->inventory;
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
    const Files::Path folder =
        std::filesystem::temp_directory_path() / ("dabbleroo-purchase-" + std::to_string(getpid()));

    PurchaseTest() {
        RegisterGameTypes();
        Time::UseFixedFrames();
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

TEST_F(PurchaseTest, IsWholeOrNothingWheneverTheGameIsKilled) {
    for (const std::string outcome : {"buy", "foreign", "late 0.5", "restart"}) {
        Prepare('"' + outcome + '"');
        std::vector<Files::Path> copies;
        {
            GameRun run(folder);
            run.Frames(10);
            const EnumeratorResult<PurchaseResult> result;
            const auto fiber = Fiber::Run(run.Buy("coins", result));
            for (int i = 0; i < 60; ++i) {
                run.Frames(1);
                // Twice: as the disk is, and as it would be if everything had been written in this moment.
                for (const bool isWritten : {false, true}) {
                    if (isWritten) VantrelPlayerPrefs::Save();
                    copies.push_back(folder / std::to_string(copies.size()));
                    std::filesystem::create_directory(copies.back());
                    for (const char* file : {"preferences", "store.json"})
                        std::filesystem::copy_file(folder / file, copies.back() / file);
                }
            }
            EXPECT_TRUE(fiber->IsTerminated());
        }
        int bought = 0;
        for (const Files::Path& copy : copies) {
            const auto wasSold = Files::Read(copy / "store.json")->contains("purchaseToken");
            int coins = 0;
            for (int start = 0; start < 2; ++start) {
                GameRun run(copy);
                run.Frames(20);
                coins = run.inventory->Coins();
                if (wasSold) EXPECT_EQ(coins, 600) << outcome << ", " << copy << ", start " << start;
                EXPECT_TRUE(coins == 100 || coins == 600) << coins << ", " << outcome << ", " << copy;
                EXPECT_TRUE(run.billing->state.owned.empty());
            }
            bought += coins == 600;
        }
        EXPECT_GT(bought, 20) << outcome;
        EXPECT_LT(bought, static_cast<int>(copies.size())) << outcome;
        Files::Delete(folder);
    }
}
