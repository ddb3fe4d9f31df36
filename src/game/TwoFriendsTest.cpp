// Two players, each with a game of his own, who are friends in the pretended social network.
#include <algorithm>

#include "accounts/AppRequests.h"
#include "base/Log.h"
#include "cloud/sync/FriendsSynchronization.h"
#include "game/OnlineTest.h"
#include "inventory/IInventoryManager.h"
#include "map/hud/inbox/InboxView.h"
#include "ui/UIViewManager.h"

namespace {

struct TwoFriends : OnlineTest {
    QuietGame Start(const std::string& name) { return {folder / name, ConstantsOf(name)}; }
    static std::size_t CountLetters(QuietGame& game) {
        return game.Get<IAppRequestRepository>()->GetAllAppRequests().size();
    }
};

}  // namespace

TEST_F(TwoFriends, SendEachOtherALifeThatArrivesOnce) {
    const Log::Capture log;
    std::string benId;
    {
        QuietGame ben = Start("Ben Carter");
        ben.SignIn();
        benId = ben.Get<IAccount>()->GetCloudUser()->externalId;
    }
    {
        QuietGame mia = Start("Mia Berg");
        mia.SignIn();
        const auto& friends = mia.Get<IFriendsCache>()->GetFriendsCloudUser();
        EXPECT_EQ(std::ranges::count(friends, benId, &CloudUser::externalId), 1);
        const EnumeratorResult<SocialAnswer> answer;
        mia.Run(mia.Get<IAppRequestSender>()->SendRequest(SendableAppRequest::Life, {benId}, answer));
        EXPECT_EQ(answer.value.error, "");
    }
    std::string deletion;
    peer->Edit([&](Json& kept) {
        for (const auto& [id, letter] : *kept["socialNetwork"]["letters"].AsTable()) deletion = "/v2.8/" + id;
    });
    {
        QuietGame ben = Start("Ben Carter");
        EXPECT_TRUE(ben.Await([&] { return CountLetters(ben) == 1; }));
        const auto inventory = ben.Get<IInventoryManager>();
        inventory->SetAmount(InventoryItem::Life, 2, {});
        const auto inbox = UIViewManager::Instance().ShowView<InboxView>().View();
        InboxItem* letter = nullptr;
        EXPECT_TRUE(ben.Await([&] { return (letter = inbox->Owner().GetInTree<InboxItem>()) != nullptr; }));

        // The network never hears that he has taken it.
        peer->Provoke({.path = deletion, .isServed = false, .ending = Trouble::Ending::Cut});
        UIEvent click;
        letter->Owner().Send("Clicked", click);
        EXPECT_EQ(inventory->GetAmount(InventoryItem::Life), 3);
        EXPECT_EQ(CountLetters(ben), 0u);
        EXPECT_TRUE(ben.Await([&] { return std::ranges::count(peer->Paths(), deletion) == 1; }));
    }
    {
        QuietGame ben = Start("Ben Carter");
        EXPECT_TRUE(ben.Await([&] { return std::ranges::count(peer->Paths(), deletion) == 2; }));
        EXPECT_EQ(CountLetters(ben), 0u);
        EXPECT_EQ(ben.Get<IInventoryManager>()->GetAmount(InventoryItem::Life), 3);
    }
}
