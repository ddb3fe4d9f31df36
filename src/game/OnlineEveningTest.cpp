// An evening with the servers, which go away, stammer and come back. Whatever they do, the player keeps what is his:
// here, in his account, and on his other devices.
#include <algorithm>

#include "base/Log.h"
#include "cloud/sync/settings/DocumentForm.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"
#include "peer/services/People.h"

namespace {

// What he can't replace: items and levels.
std::string BelongingsIn(const Json& privateSettings) {
    return privateSettings["in"].Write() + "\n" + privateSettings["le"].Write();
}
std::string BelongingsOf(const QuietGame& game) {
    return BelongingsIn(DocumentForm::Write(game.Get<IUserSettings>()->GetPrivateSettings()));
}

struct OnlineEvening : OnlineTest {
    std::string BelongingsInTheCloud() const {
        std::string belongings;
        peer->Edit([&](Json& kept) {
            belongings = BelongingsIn(kept["userSettings"][UserIdOf(kept, *FindPerson("Ida Holm"))]["privateSettings"]);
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
        const int before = game.Coins();
        game.Buy("coinpack1");
        EXPECT_EQ(game.Coins(), before + coins);
    }
    // Lets the player come back to the game now and then, which makes it send its changes, until the backend has
    // everything.
    bool IsSafe(QuietGame& game, std::size_t payments) const {
        int frames = 0;
        bool isSafe = false;
        return game.Await([&] {
            if (++frames % 100 == 50) ActivityManager::Resume();
            if (frames % 10 > 0) return isSafe;
            peer->Release();  // an answer that is late
            return isSafe = BelongingsInTheCloud() == BelongingsOf(game) && Payments() == payments;
        });
    }
    void SendServersAway() { peer.reset(); }
    void BringServersBack() { peer = std::make_unique<Peer>(folder / "peer", ReadConstants()); }
};

}  // namespace

TEST_F(OnlineEvening, TakesNothingFromThePlayer) {
    const Log::Capture log;
    constexpr int coinsOfPack = 500;
    std::string belongings;
    {
        QuietGame phone = Start("phone", "Ida Holm");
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
        QuietGame phone = Start("phone", "Ida Holm");
        EXPECT_EQ(BelongingsOf(phone), belongings);
        BringServersBack();
        EXPECT_NE(BelongingsInTheCloud(), belongings);
        const std::string patch = "/game/v2/user-settings/patch";
        peer->Provoke({.path = patch, .isServed = false, .status = 500});
        peer->Provoke({.path = patch, .ending = Trouble::Ending::Held});
        peer->Provoke({.path = "/collect/v4/dabbleroo", .body = "<html>"});
        EXPECT_TRUE(IsSafe(phone, 2));
        EXPECT_EQ(BelongingsOf(phone), belongings);
    }
    QuietGame tablet = Start("tablet", "Ida Holm");
    tablet.SignIn();
    EXPECT_TRUE(IsSafe(tablet, 2));
    EXPECT_EQ(BelongingsOf(tablet), belongings);
}
