// An evening with the servers, which go away, stammer and come back. Whatever they do, the player keeps what is his:
// here, in his account, and on his other devices.
#include <algorithm>

#include "base/Log.h"
#include "cloud/sync/UserSettings.h"
#include "game/OnlineTest.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureSyncPoints.h"
#include "peer/services/People.h"
#include "platform/ActivityManager.h"
#include "platform/MapPopups.h"
#include "shop/IPurchaseFlow.h"
#include "shop/IShopManager.h"
#include "ui/UIViewManager.h"

namespace {

using namespace InAppPurchase;

// What he can't replace: items and levels.
std::string BelongingsIn(const Json& privateSettings) {
    return privateSettings["in"].Write() + "\n" + privateSettings["le"].Write();
}
std::string BelongingsOf(const QuietGame& game) {
    return BelongingsIn(game.Get<IUserSettings>()->GetPrivateSettings());
}

// As the shop does.
Routine Buy(std::shared_ptr<const InAppProduct> product, std::shared_ptr<IPurchaseFlow> flow,
            std::shared_ptr<IShopManager> shop) {
    const EnumeratorResult<PurchaseResult> result;
    co_yield flow->DoPurchase(product, result);
    EXPECT_EQ(result.value.Status, PurchaseStatus::Succeeded);
    if (result.value.Status == PurchaseStatus::Succeeded) shop->HandleIapSuccess(*product, result);
}

struct OnlineEvening : OnlineTest {
    std::string BelongingsInTheCloud() const {
        std::string belongings;
        peer->Edit([&](Json& kept) {
            belongings = BelongingsIn(kept["userSettings"][UserIdOf(*FindPerson("Ida Holm"))]["privateSettings"]);
        });
        return belongings;
    }
    // Receipts that the backend has found to be good.
    std::size_t Payments() const {
        std::size_t count = 0;
        peer->Edit([&](Json& kept) {
            for (const auto& [id, transaction] : *TableIn(kept, "transactions").AsTable())
                count += transaction["result"] == Json("paid");
        });
        return count;
    }
    static void BuyCoins(QuietGame& game, int coins) {
        const auto products = game.Get<IProducts>();
        ASSERT_TRUE(game.Await([&] { return products->HasStoreReadyProducts(); }));
        const int before = game.Get<IInventoryManager>()->Coins();
        game.Run(Buy(products->GetProductFromIdentifier(InAppProductVantrelInfo::FullIdentifier("coinpack1")),
                     game.Get<IPurchaseFlowFactory>()->CreatePurchaseFlow(), game.Get<IShopManager>()));
        EXPECT_EQ(game.Get<IInventoryManager>()->Coins(), before + coins);
    }
    // The player comes back to the game now and then, which is when it tells what has changed.
    bool IsSafe(QuietGame& game, std::size_t payments) const {
        int frames = 0;
        bool isSafe = false;
        return game.Await([&] {
            if (++frames % 100 == 50) ActivityManager::Resume();
            if (frames % 10 == 0) isSafe = BelongingsInTheCloud() == BelongingsOf(game) && Payments() == payments;
            return isSafe;
        });
    }
    void SendServersAway() { peer.reset(); }
    void BringServersBack() { peer = std::make_unique<Peer>(folder / "peer", ReadConstants()); }

    const std::filesystem::path constants = ConstantsOf("Ida Holm");
};

}  // namespace

TEST_F(OnlineEvening, TakesNothingFromThePlayer) {
    const Log::Capture log;
    constexpr int coinsOfPack = 500;
    std::string belongings;
    {
        QuietGame phone(folder / "phone", constants);
        phone.SignIn();
        BuyCoins(phone, coinsOfPack);
        phone.Get<IMainProgression>()->Developer_CompleteLevels(3, 2, false);
        EXPECT_TRUE(IsSafe(phone, 1));

        SendServersAway();
        BuyCoins(phone, coinsOfPack);
        phone.Get<IInventoryManager>()->ChangeAmount({InventoryItem::Coin, -30, "test"});
        phone.Get<IMainProgression>()->Developer_CompleteLevels(5, 3, false);
        ActivityManager::Resume();
        phone.Frames(60);
        belongings = BelongingsOf(phone);
    }
    {
        QuietGame phone(folder / "phone", constants);
        EXPECT_EQ(BelongingsOf(phone), belongings);
        BringServersBack();
        EXPECT_NE(BelongingsInTheCloud(), belongings);
        const std::string patch = "/game/v2/user-settings/patch";
        peer->Provoke({.path = patch, .isServed = false, .status = 500});
        peer->Provoke({.path = patch, .delay = 1});
        peer->Provoke({.path = "/collect/v4/dabbleroo", .body = "<html>"});
        EXPECT_TRUE(IsSafe(phone, 2));
        EXPECT_EQ(BelongingsOf(phone), belongings);
    }
    QuietGame tablet(folder / "tablet", constants);
    tablet.SignIn();
    EXPECT_TRUE(IsSafe(tablet, 2));
    EXPECT_EQ(BelongingsOf(tablet), belongings);
}
