// Two players, each with a game of his own, who are friends in the pretended social network.
#include <algorithm>

#include "accounts/AppRequests.h"
#include "accounts/SendLivesAtStartManager.h"
#include "base/Log.h"
#include "cloud/sync/FriendsCache.h"
#include "cloud/sync/FriendsSynchronization.h"
#include "cloud/sync/Leaderboards.h"
#include "game/OnlineTest.h"
#include "game/standins/OfflineSocialNetwork.h"
#include "inventory/IInventoryManager.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "map/hud/inbox/InboxView.h"
#include "shop/IShop.h"
#include "support/SupportUser.h"
#include "ui/Dialogs.h"
#include "ui/UIViewManager.h"

namespace {

struct TwoFriends : OnlineTest {
    // Each player has one device, which is named after him.
    QuietGame Start(const std::string& name) { return OnlineTest::Start(name, name); }
    static std::string IdOf(QuietGame& game) { return game.Get<IAccount>()->GetCloudUser()->externalId; }
    static void SendLife(QuietGame& game, const std::string& friendId) {
        const EnumeratorResult<SocialAnswer> answer;
        game.Run(game.Get<IAppRequestSender>()->SendRequest(SendableAppRequest::Life, {friendId}, answer));
        EXPECT_TRUE(answer.value.DidCompleteWithoutError()) << answer.value.error;
    }
    static std::size_t CountLetters(QuietGame& game) {
        return game.Get<IAppRequestRepository>()->GetAllAppRequests().size();
    }
};

}  // namespace

TEST_F(TwoFriends, SendEachOtherALifeThatArrivesOnce) {
    const Log::Capture log;
    std::string benId, miaId;
    {
        QuietGame ben = Start("Ben Carter");
        ben.SignIn();
        benId = IdOf(ben);
    }
    {
        QuietGame mia = Start("Mia Berg");
        mia.SignIn();
        miaId = IdOf(mia);
        const auto& friends = mia.Get<IFriendsCache>()->GetFriendsCloudUser();
        EXPECT_EQ(std::ranges::count(friends, benId, &CloudUser::externalId), 1);
        SendLife(mia, benId);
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

        // The network deletes the letter, but its answer is lost, so Ben has no life yet.
        peer->Provoke({.path = deletion, .ending = Trouble::Ending::Cut});
        letter->Owner().Send("Clicked");
        EXPECT_TRUE(ben.Await([&] { return UIViewManager::Instance().FindView<MessageBoxView>(); }));
        EXPECT_EQ(inventory->GetAmount(InventoryItem::Life), 2);
        EXPECT_EQ(CountLetters(ben), 1u);
    }
    {
        QuietGame ben = Start("Ben Carter");
        EXPECT_TRUE(ben.Await([&] { return CountLetters(ben) == 1; }));
        const auto inventory = ben.Get<IInventoryManager>();
        const auto inbox = UIViewManager::Instance().ShowView<InboxView>().View();
        InboxItem* letter = nullptr;
        EXPECT_TRUE(ben.Await([&] { return (letter = inbox->Owner().GetInTree<InboxItem>()) != nullptr; }));
        letter->Owner().Send("Clicked");
        EXPECT_TRUE(ben.Await([&] { return inventory->GetAmount(InventoryItem::Life) == 3; }));
        EXPECT_EQ(CountLetters(ben), 0u);
        SendLife(ben, miaId);
    }
    QuietGame mia = Start("Mia Berg");
    EXPECT_TRUE(mia.Await([&] { return CountLetters(mia) == 1; }));
    EXPECT_EQ(mia.Get<IAppRequestRepository>()->GetAllAppRequests()[0].Data.FromName, "Ben");
}

TEST_F(TwoFriends, SendLivesFromOneDevice) {
    const Log::Capture log;
    for (const auto& [name, hasSent] : {std::pair("Mia Berg", false), {"Ben Carter", false}, {"Mia Berg", true}}) {
        QuietGame tablet = OnlineTest::Start("tablet", name);
        tablet.SignIn();
        const auto timer = ManagerRepository::Get<SendLivesAtStartManager>();
        EXPECT_EQ(timer->CanShowSendLivesAtStart(), !hasSent) << name;
        timer->ResetTimer();
        tablet.SignOut();
    }
}

TEST_F(TwoFriends, HearWhyTheNetworkDoesNothing) {
    for (const std::string url : {"https://127.0.0.1:80", "https://localhost", "https://[::1]:443"})
        EXPECT_TRUE(OfflineSocialNetwork::IsOnThisComputer(url)) << url;
    for (const std::string url : {"", "http://127.0.0.1", "https://127.0.0.1.example", "https://127.0.0.1:80@example",
                                  "https://localhost/path", "https://example?https://localhost"})
        EXPECT_FALSE(OfflineSocialNetwork::IsOnThisComputer(url)) << url;

    const Log::Capture log;
    QuietGame game = Start("Mia Berg");
    const auto network = game.Get<ISocialNetwork>();
    const auto signIn = [&] {
        std::optional<ISocialNetwork::SignInAnswer> answer;
        network->SignIn({"public_profile"}, [&](ISocialNetwork::SignInAnswer given) { answer = std::move(given); });
        EXPECT_FALSE(answer) << "never within the call";
        EXPECT_TRUE(game.Await([&] { return answer.has_value(); }));
        return answer.value_or(ISocialNetwork::SignInAnswer());
    };
    NativeAlert::SetPresenter([](const NativeAlert& alert) { alert.answered({}); });
    EXPECT_TRUE(signIn().isCancelled);
    EXPECT_EQ(network->AccessToken(), "");
    NativeAlert::SetPresenter([](const NativeAlert& alert) { alert.answered(0); });
    peer->Provoke({.path = "/social/sign-in", .isServed = false, .changes = JsonTable{{"error", "Closed today"}}});
    EXPECT_EQ(signIn().error, "Closed today");
    EXPECT_EQ(signIn().error, "");
    EXPECT_NE(network->AccessToken(), "");
    peer.reset();
    const std::string offline = signIn().error;
    EXPECT_NE(offline.find("FacebookDialogException"), std::string::npos) << offline;
    EXPECT_NE(offline.find("ERR_INTERNET_DISCONNECTED"), std::string::npos) << offline;
    Fiber::Run(game.Get<IAccount>()->DoLogin("facebook", {}));
    const auto told = [] { return UIViewManager::Instance().FindView<MessageBoxView>(); };
    ASSERT_TRUE(game.Await(told));
    EXPECT_EQ(told()->Owner().Find("Message")->Need<UILabel>().Text(),
              "You need to be connected to the internet to use this feature");
}

// The map is open all the time.
TEST_F(TwoFriends, AppearOnTheMapAndInTheInboxOfWhoPlays) {
    const Log::Capture log;
    MapGame mia = OnlineTest::Start<MapGame>("Mia", "Mia Berg");
    const auto map = [&] { return mia.Get<IFlowStack>()->Find<MainMapFlow>(); };
    EXPECT_TRUE(mia.Await([&] { return map() && map()->MapContent().MapView(); }));
    std::size_t shown = 0;  // so many were known when the faces were last made
    const Subscription changed = map()->MapContent().Avatars().AvatarsChanged.Subscribe(
        [&] { shown = map()->CreateFriendsAvatarInfos().size(); });

    // The network lets Mia in, but the backend doesn't register her. The inbox must not say that there are no letters.
    peer->Provoke({.path = "/users/v4/create-or-update", .isServed = false, .status = 500});
    const EnumeratorResult<SignInOutcome> outcome;
    mia.Run(mia.Get<IAccount>()->DoLogin("facebook", outcome));
    EXPECT_EQ(outcome.value, SignInOutcome::Failed);
    InboxView* const inbox = UIViewManager::Instance().ShowView<InboxView>().View();
    EXPECT_TRUE(inbox->Owner().Find("NotConnected")->IsActive());
    inbox->Close(0);
    mia.SignIn();
    EXPECT_TRUE(mia.Await([&] { return shown > 0; }));

    Files::Write(folder / "peer/social.json",
                 R"({"letters": [{"from": "Rosa Marino", "to": ["Mia Berg"], "type": "life"}]})");
    EXPECT_TRUE(mia.Await([&] { return mia.Get<IAppRequestRepository>()->GetAllAppRequests().size() == 1; }));

    // The network ends her session. The next question notices it.
    Files::Write(folder / "peer/social.json", R"({"ended": ["Mia Berg"]})");
    mia.Get<IAppRequestRepository>()->LookForNew();
    EXPECT_TRUE(mia.Await([&] { return shown == 0; })) << "faces of strangers stay on the map";
    EXPECT_FALSE(mia.Get<IAccount>()->HasValidCloudUser());
}

TEST_F(TwoFriends, LeaveNoQuestionThatNobodyCanAnswer) {
    const Log::Capture log;
    Files::Write(folder / "peer/social.json",  // he was a friend when he asked
                 R"({"letters": [{"from": "Finn O'Reilly", "to": ["Ida Holm"], "type": "askforlives"}]})");
    QuietGame ida = Start("Ida Holm");
    ida.SignIn();
    EXPECT_TRUE(ida.Await([&] { return CountLetters(ida) == 1; }));
    InboxView* const inbox = UIViewManager::Instance().ShowView<InboxView>().View();
    ida.Frames(2);
    inbox->Owner().GetInTree<InboxItem>()->Owner().Send("Clicked");
    EXPECT_TRUE(ida.Await([&] { return CountLetters(ida) == 0; }));
}

// The game is closed during a sign-in or sign-out. The next start goes on from there, and the player can sign in and
// out.
TEST_F(TwoFriends, GoOnWhereTheGameWasClosedInTheMiddle) {
    const Log::Capture log;
    using Action = Routine (*)(IAccount&);
    const auto closeDuring = [&](const std::string& path, Action action) {
        SCOPED_TRACE(path);
        peer->ForgetRequests();
        {
            QuietGame game = Start("Mia Berg");
            peer->Provoke({.path = path, .ending = Trouble::Ending::Held});
            const auto fiber = Fiber::Run(action(*game.Get<IAccount>()));
            EXPECT_TRUE(game.Await([&] { return std::ranges::count(peer->Paths(), path) > 0; }));
            EXPECT_FALSE(fiber->IsTerminated());
        }
        peer->Release();
    };
    const auto signIn = [](IAccount& account) { return account.DoLogin("facebook", {}); };
    const Action signOut = [](IAccount& account) { return account.DoLogout({}, {.silentLogout = true}); };
    const Action remove = [](IAccount& account) { return account.DeleteUser({}); };
    for (const char* path : {"/social/sign-in", "/v2.8/", "/users/v4/create-or-update"}) {
        closeDuring(path, signIn);
        QuietGame game = Start("Mia Berg");
        game.SignIn();
        EXPECT_TRUE(game.Get<IAccount>()->IsUserLoggedIn()) << path;
        game.Run(signOut(*game.Get<IAccount>()));
        EXPECT_FALSE(game.Get<IAccount>()->HasValidCloudUser() || game.Get<IAccount>()->IsUserLoggedIn()) << path;
    }
    for (const bool isDeleted : {false, true}) {
        {
            QuietGame game = Start("Mia Berg");
            game.SignIn();
        }
        const char* path = isDeleted ? "/users/v2/delete" : "/v2.8/me/permissions";
        closeDuring(path, isDeleted ? remove : signOut);
        if (isDeleted) {  // the deletion is carried out even if she never signs in again
            QuietGame game = Start("Mia Berg");
            EXPECT_TRUE(game.Await([&] { return std::ranges::count(peer->Paths(), path) == 2; }));
            EXPECT_FALSE(game.Get<IAccount>()->HasValidCloudUser());
        }
        QuietGame game = Start("Mia Berg");
        game.SignIn();
        EXPECT_TRUE(game.Get<IAccount>()->IsUserLoggedIn()) << path;
    }
}

// Nothing remains of the player, nor of the friends whom he knew.
TEST_F(TwoFriends, LeaveNothingOnTheComputerWhenTheyDeleteTheirAccounts) {
    const Log::Capture log;
    Files::Write(folder / "peer/social.json",
                 R"({"letters": [{"from": "Rosa Marino", "to": ["Mia Berg"], "type": "life"}]})");
    Files::Write(folder / "peer/tournament.json", R"({"endsIn": 600})");
    std::vector<std::string> traces{"Mia", "Berg", "Rosa", "Marino", "My lost coins"};
    {
        MapGame game(folder / "Mia Berg", ConstantsOf("Mia Berg"), {270, 480});
        game.Get<IMainProgression>()->Developer_CompleteLevels(2, 3, false);
        game.Get<IInventoryManager>()->SetAmount(InventoryItem::TicketBronze, 3, {});
        const auto tournament = game.Get<Tournament>();
        game.Run(tournament->TryJoin(TournamentRank::Bronze, [] { return Routine(); }, {}));
        game.SignIn();
        tournament->Cloud().KeepScore(1, 5000);
        game.Run(tournament->Cloud().SubmitKeptScore({}));
        EXPECT_TRUE(tournament->Cloud().IsJoined());
        tournament->Cloud().KeepScore(1, 6000);
        // The backend never hears of the level that she wins.
        peer->Provoke({.path = "/game/v1/leaderboards/submit", .times = -1, .isServed = false, .status = 500});
        EXPECT_TRUE(game.Play(R"(await MainMapButtonsView
seconds 1
tap Deck/Play
await LevelStartView
seconds 1
tap LevelStartDialog_instance/Play
await GameView
play)"));
        EXPECT_GT(game.Get<ILeaderboards>()->GetBestScore(3), 0);
    }
    const auto picture = folder / "Mia Berg/cache/UserSupportUrlCaching/letter.png";
    Files::Write(picture, "My lost coins");
    Files::Write(folder / "Mia Berg/store.json", R"({"next": ["buy", "leave"]})");
    {
        QuietGame game = Start("Mia Berg");
        game.SignIn();
        const auto account = game.Get<IAccount>();
        const CloudUser user = *account->GetCloudUser();
        traces.insert(traces.end(), {user.cloudId, user.externalId, user.authSecret});
        for (const CloudUser& other : game.Get<IFriendsCache>()->GetFriendsCloudUser())
            traces.insert(traces.end(), {other.cloudId, other.externalId, other.displayName});
        EXPECT_TRUE(game.Await([&] { return CountLetters(game) == 1; }));
        SendLife(game, game.Get<IFriendsCache>()->GetFriendsCloudUser().front().externalId);
        const auto helpDesk = game.Get<UserSupport::IUser>();
        helpDesk->SetStoredMessage("My lost coins");
        helpDesk->SetName("Mia");
        game.Buy("coinpack1");
        game.Get<DailyQuest>()->friends.RewardFriendsProgress();
        // She hasn't paid yet when she leaves the store.
        bool hasLeft = false;
        game.Get<ShopItemPurchasing::IShop>()->Purchase(
            {.iapIdentifier = InAppPurchase::InAppProductVantrelInfo::FullIdentifier("coinpack1")}, "offer",
            [&] { hasLeft = true; });
        EXPECT_TRUE(game.Await([&] {
            if (auto* told = UIViewManager::Instance().FindView<MessageBoxView>()) told->Close(0);
            return hasLeft;
        }));
        game.Synchronize();
        VantrelPlayerPrefs::Save();
        EXPECT_TRUE(std::filesystem::exists(picture));
        // The backend has forgotten her meanwhile, and registers her anew.
        peer->Edit([&](Json& kept) { kept["users"].AsTable()->Erase(user.cloudId); });
        for (int i = 0; i < 2; ++i) game.Synchronize();
        EXPECT_NE(account->GetCloudUser()->cloudId, user.cloudId);
        traces.push_back(account->GetCloudUser()->cloudId);
        game.Get<DailyQuest>()->friends.RewardFriendsProgress();
        game.Run(account->DeleteUser({}));
    }
    Start("Mia Berg").Frames(60);
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "Mia Berg")) {
        if (!entry.is_regular_file()) continue;
        const std::string text = Files::Read(entry.path()).value_or("");
        for (const std::string& trace : traces) EXPECT_FALSE(text.contains(trace)) << trace << " in " << entry.path();
    }
}
