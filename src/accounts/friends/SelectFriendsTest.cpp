#include "accounts/PretendFriends.h"
#include "accounts/SendLivesAtStartManager.h"
#include "accounts/friends/FacebookSelectFriendsAndRequestView.h"
#include "accounts/unused/SocialPopups.h"
#include "cloud/client/ScriptedWeb.h"
#include "levels/PretendProgression.h"
#include "platform/Configuration.h"
#include "presentation/ViewsFixture.h"
#include "runtime/SettableClock.h"
#include "ui/Dialogs.h"

namespace {

using View = FacebookSelectFriendsAndRequestView;
using AskFriends::Purpose;

struct SelectFriendsTest : ViewsFixture {
    SelectFriendsTest() {
        for (const char* name : {"Ann", "Ben Castle", "Maximiliana-Josephine von Hohenberg"})
            friends.account->friends.push_back({.externalId = std::string(name, 3), .displayName = name});
        friends.Register(repository);
        repository.Register(timer);
    }

    void Show(Purpose purpose) {
        view = views.ShowView<View>(purpose, true).View();
        Frames(3);
    }
    void Press(const char* message) {
        view->Owner().Send(message);
        Frames(3);
    }
    std::string Names() {
        std::string names;
        for (auto* row : view->Owner().GetAllInTree<FacebookFriendSelectItem>())
            if (row->IsSelected()) names += row->FriendId() + " ";
        return names;
    }

    ManagerRepository repository;
    PretendFriends friends;
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<SendLivesAtStartManager> timer = std::make_shared<SendLivesAtStartManager>(
        std::make_shared<ConfigurationRepository>(R"({"LivesConfig": {"MinSecondsBetweenShowSendLivesAtStart": 60}})"),
        clock);
    Handle<View> view;
};

}  // namespace

TEST_F(SelectFriendsTest, AsksWhoIsTickedAndNobodyTwiceInAnHour) {
    friends.letters->resting = {"Ben"};
    Show(Purpose::Life);
    EXPECT_EQ(Names(), "Ann Max ");
    view->Owner().Find("Normal")->Send("ButtonSelectAll");
    EXPECT_EQ(Names(), "");
    Press("ButtonAsk");
    EXPECT_TRUE(friends.letters->sent.empty());
    view->Owner().GetInTree<FacebookFriendSelectItem>()->Owner().Send("Clicked");
    view->Owner().Send("ButtonAsk");
    view->Owner().Send("ButtonAsk");
    Frames(3);
    ASSERT_EQ(friends.letters->sent.size(), 1u);
    EXPECT_EQ(friends.letters->sent[0], std::pair(SendableAppRequest::AskForLife, std::vector<std::string>{"Ann"}));
    EXPECT_TRUE(!view || view->IsClosing());
}

TEST_F(SelectFriendsTest, LivesAreSentAgainAfterAWhile) {
    EXPECT_TRUE(timer->CanShowSendLivesAtStart());
    EXPECT_EQ(timer->GetTimeToNextSendLives(), TimeSpan::FromSeconds(-1)) << "nothing was ever sent";
    friends.letters->canSend = false;
    Show(Purpose::GiftLives);
    Press("ButtonAsk");  // and the player cancels
    EXPECT_FALSE(view->IsClosing());
    EXPECT_FALSE(views.FindView<MessageBoxView>());
    EXPECT_TRUE(timer->CanShowSendLivesAtStart());
    friends.letters->error = "FacebookDialogException: net::ERR_INTERNET_DISCONNECTED";
    Press("ButtonAskOther");
    ASSERT_TRUE(views.FindView<MessageBoxView>()) << "he invites friends, and hears nothing";
    views.FindView<MessageBoxView>()->Close(0);
    Frames(60);
    friends.letters->canSend = true;
    Press("ButtonAsk");
    clock->Move(60);
    EXPECT_FALSE(timer->CanShowSendLivesAtStart());
    clock->Move(1);
    EXPECT_TRUE(timer->CanShowSendLivesAtStart());
    clock->Move(-86400);
    EXPECT_TRUE(timer->CanShowSendLivesAtStart());
}

TEST_F(SelectFriendsTest, ShowsTheListOnceThePlayerAllowsIt) {
    friends.profile->permissions.clear();
    friends.profile->nextAnswer.isCancelled = true;
    Show(Purpose::Key);
    Press("ButtonGetPermission");
    EXPECT_TRUE(view->Owner().Find("NeedPermission")->IsActive());
    friends.profile->nextAnswer = {};
    Press("ButtonGetPermission");
    EXPECT_FALSE(view->Owner().Find("NeedPermission")->IsActive());
    EXPECT_EQ(Names(), "Ann Ben Max ");
    EXPECT_EQ(view->Owner().GetInTree<DialogFrame>()->Title(), "Ask For Keys");
    EXPECT_FALSE(views.FindView<MessageBoxView>());
}

TEST_F(SelectFriendsTest, SignsInFirst) {
    PretendAccount& account = *friends.account;
    account.isLoggedIn = false;
    const auto top = [&] { return std::string(views.GetTopLayerView() ? views.GetTopLayerView()->Type().name : ""); };
    const auto open = [&](Purpose purpose) {
        Fiber::Run(AskFriends::Open(purpose, true));
        Frames(60);
        return top();
    };
    const auto press = [&](const char* message) {
        views.GetTopLayerView()->Owner().Send(message);
        Frames(60);
        return top();
    };
    EXPECT_EQ(open(Purpose::Life), "FacebookLoginInfoView");
    EXPECT_EQ(press("Dismiss"), "");
    EXPECT_EQ(open(Purpose::Life), "FacebookLoginInfoView");
    EXPECT_EQ(press("Connect"), "FacebookSelectFriendsAndRequestView");
    views.CloseAll();
    Frames(60);

    account.isLoggedIn = false;
    account.nextOutcome = SignInOutcome::Cancelled;
    EXPECT_EQ(open(Purpose::Key), "");
    account.nextOutcome = SignInOutcome::Failed;
    EXPECT_EQ(open(Purpose::Key), "MessageBoxView") << "he asked for keys, and hears nothing";
}

TEST_F(SelectFriendsTest, PopupsLeadToFriendsWhenItIsTime) {
    const auto progression = std::make_shared<PretendProgression>();
    PlayWithFriendsPopup signIn(friends.account, progression,
                                std::make_shared<ConfigurationRepository>(
                                    R"({"FacebookNotification": {"LevelRequiredForPlayWithFriendsView": 11}})"),
                                clock);
    SendLivesToFriendsPopup gift(friends.profile, timer);
    const auto isDue = [](IMapPopup& popup) {
        MapPopupFlow flow;
        popup.TryShowPopup(-1, flow);
        return !flow.popups.empty();
    };
    MapPopupFlow gifts;
    gift.TryShowPopup(-1, gifts);
    ASSERT_EQ(gifts.popups.size(), 1u);
    const auto offer = Fiber::Run(gifts.popups[0]);
    Frames(60);
    EXPECT_TRUE(views.FindView<View>());
    EXPECT_FALSE(offer->IsTerminated()) << "the next popup would cover it";
    EXPECT_TRUE(isDue(gift));
    views.CloseAll();
    Frames(3);
    EXPECT_TRUE(offer->IsTerminated());
    EXPECT_FALSE(isDue(gift));
    EXPECT_FALSE(isDue(signIn)) << "he is signed in";
    friends.account->isLoggedIn = false;
    EXPECT_TRUE(isDue(signIn));
    EXPECT_FALSE(views.FindView<PlayWithFriendsView>()) << "it hasn't had its turn";
    progression->level = 11;
    EXPECT_FALSE(isDue(signIn));

    EXPECT_TRUE(signIn.ShouldShowInResultView()) << "the first time at any level";
    const auto shown = Fiber::Run(signIn.ShowInResultView());
    Frames(3);
    views.FindView<PlayWithFriendsView>()->Owner().Send("ButtonFacebookLoginClicked");
    Frames(60);
    EXPECT_TRUE(shown->IsTerminated());
    EXPECT_TRUE(friends.account->isLoggedIn);
    friends.account->isLoggedIn = false;
    progression->level = 12;
    EXPECT_FALSE(signIn.ShouldShowInResultView());
    clock->Move(7 * 86400);
    EXPECT_TRUE(signIn.ShouldShowInResultView());
}
