#include "shop/purchase/Store.h"

#include <gtest/gtest.h>

#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/scene/Scene.h"
#include "platform/ActivityManager.h"
#include "platform/Configuration.h"
#include "runtime/Fiber.h"
#include "shop/purchase/Products.h"
#include "shop/purchase/StoreReceipts.h"
#include "shop/unused/DevelopmentStore.h"

using namespace InAppPurchase;

TEST(Store, ReportsHowAPurchaseEnds) {
    Scene scene;
    VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
    const auto configuration = std::make_shared<ConfigurationRepository>(
        R"({"IAPConfig": {"InAppProducts": [{"Identifier": "coins", "Price": 1.5, "CurrencyCode": "USD"}]}})");
    const auto analytics = std::make_shared<AnalyticsMemory>();
    const auto products = std::make_shared<Products>();
    const auto development = std::make_shared<DevelopmentStore>(products);
    const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    const auto user = std::make_shared<User>(settings);
    const auto player = std::make_shared<PresentPlayer>(std::make_shared<PretendAccount>(), settings);
    const auto activePurchases = std::make_shared<ActivePurchases>();
    const auto reporter =
        std::make_shared<PurchaseReports>(development->AnalyticsId(), analytics, products,
                                          std::make_shared<ExternalAnalytics>(), std::make_shared<SystemInfo>());
    ApplicationLifeCycleEvents lifeCycle(ActivityManager::onResumeEvent);
    const auto deferredPurchases = std::make_shared<DeferredPurchaseNotifier>(
        *development, lifeCycle, user, player, activePurchases,
        std::make_shared<PersistedCompletedDeferredPurchases>(player), reporter);
    const auto store =
        std::make_shared<Store>(development, std::make_shared<ProductUpdater>(development, products, configuration),
                                user, player, activePurchases, deferredPurchases, reporter);

    const auto product = products->GetConfigDefinedProducts().front();
    for (const auto& [status, event] : {std::pair{PurchaseStatus::Cancelled, "purchaseCancelled"},
                                        {PurchaseStatus::Failed, "purchaseFailed"},
                                        {PurchaseStatus::Succeeded, "purchaseSucceeded"}}) {
        analytics->events.clear();
        development->SetReturnPurchaseStatus(status);
        const EnumeratorResult<PurchaseResult> result;
        const auto fiber = Fiber::Run(store->Purchase(product, result));
        for (int i = 0; i < 20; ++i) scene.Frame();
        EXPECT_TRUE(fiber->IsTerminated());
        EXPECT_EQ(result.value.Status, status);
        ASSERT_EQ(analytics->events.size(), 2u);
        EXPECT_EQ(analytics->events[0].name, "purchaseStarted");
        EXPECT_EQ(analytics->events[1].name, event);
        EXPECT_EQ(analytics->events[1].parameters["LocalPrice"].AsNumber(), 1.5);
        EXPECT_EQ(user->IsPayingUser(), status == PurchaseStatus::Succeeded);
    }
    // The game hasn't asked for this purchase.
    analytics->events.clear();
    development->TriggerPurchaseSucceededEvent(*product);
    EXPECT_TRUE(analytics->events.empty());
}

TEST(User, RemembersWhatWasGivenWhoeverPlays) {
    Scene scene;
    VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
    const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    PersistableState& state = settings->GetSettings<PersistableState>();
    User user(settings);
    user.RememberGranted("subscription");
    for (int i = 0; i < 60; ++i) {
        user.RememberGranted(std::to_string(i));
        user.KeepRemembering("subscription");  // the store reports this one at each start
    }
    EXPECT_TRUE(user.HasGranted("subscription") && user.HasGranted("59"));
    EXPECT_FALSE(user.HasGranted("0"));
    // The settings come to the player's other device.
    const PersistableState elsewhere = std::exchange(state, {});
    VantrelPlayerPrefs::DeleteAll();
    EXPECT_FALSE(User(settings).HasGranted("59"));
    state.GrantedPurchases = {"of the other device"};
    state.MergeFromOther(elsewhere, nullptr);
    EXPECT_TRUE(User(settings).HasGranted("59") && state.IsPayingUser);
    EXPECT_EQ(state.GrantedPurchases.back(), "of the other device");
    // Another player signs in on this device.
    User(settings).KeepRemembering("59");
    state = {};
    EXPECT_TRUE(User(settings).HasGranted("59"));
    EXPECT_FALSE(User(settings).IsPayingUser());
}

TEST(LatePurchases, AreToldToWhoGotThem) {
    struct Coins final : IDeferredPurchaseObserver {
        bool IsPurchaseRelevantForObserver(const PurchaseEventData&) const override { return true; }
        void GivePurchaseRewards(const PurchaseEventData&) override {}
        std::optional<CompletedDeferredPurchase> GetCompletedPurchaseInfo(const PurchaseEventData&) const override {
            return CompletedDeferredPurchase{.IAPIdentifier = "coins", .Title = "Coins"};
        }
    };
    const auto account = std::make_shared<PretendAccount>();
    const auto player =
        std::make_shared<PresentPlayer>(account, std::make_shared<UserSettingsManager>(0, nullptr, nullptr));
    PersistedCompletedDeferredPurchases(player).SaveCompletedPurchase(Coins(), {});
    PersistedCompletedDeferredPurchases later(player);
    account->user = CloudUser{.cloudId = "friend"};
    EXPECT_TRUE(later.GetCompletedDeferredPurchases().empty());
    later.SaveCompletedPurchase(Coins(), {});  // the same product
    later.DeleteCompletedDeferredPurchase(later.GetCompletedDeferredPurchases().at(0));
    EXPECT_TRUE(later.GetCompletedDeferredPurchases().empty());
    account->user = CloudUser{.cloudId = "me"};
    EXPECT_EQ(later.GetCompletedDeferredPurchases().size(), 1u);
}

TEST(StoreReceipts, AreRead) {
    EXPECT_EQ(AmazonTransactionReceiptConverter::Convert(R"({"id":1})", R"({"userId":"a"})"),
              R"({"userData":{"userId":"a"},"receipt":{"id":1}})");
    EXPECT_EQ(GetSignature(R"({"signature":"abc"})"), "abc");
    for (const char* text : {"{}", "", R"({"signature":7})"}) EXPECT_EQ(GetSignature(text), "");
}
