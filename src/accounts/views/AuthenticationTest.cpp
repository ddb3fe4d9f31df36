#include "accounts/FacebookLoginInfoView.h"
#include "accounts/PretendFriends.h"
#include "accounts/views/AccountViews.h"
#include "cloud/sync/UserSettings.h"
#include "presentation/ViewsFixture.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/Dialogs.h"

namespace {

struct AuthenticationTest : ViewsFixture {
    ManagerRepository repository;
    PretendFriends friends;
    PretendAccount& account = *friends.account;
    EnumeratorResult<AuthenticationResult> result;
    std::shared_ptr<Fiber> conversation = std::make_shared<Fiber>();

    AuthenticationTest() {
        friends.Register(repository);
        account.isLoggedIn = false;
    }

    void Begin() { conversation->Start(Authentication::Run(result)); }
    void BeginAgain() {
        VantrelPlayerPrefs::SetBool("AuthenticationInfoViewWasShown", true);
        Begin();
    }
    // What lies on top once everything has come to rest.
    std::string Top() {
        for (int i = 0; i < 100; ++i) scene.Frame();
        const UIView* top = UIViewManager::Instance().GetTopLayerView();
        return top ? std::string(top->Type().name) : "";
    }
    void Tap(const char* button) {
        UIViewManager::Instance().GetTopLayerView()->Owner().Find(button)->GetInTree<UIButton>()->FireEvent();
    }
    std::string Read(const char* label) {
        return UIViewManager::Instance().GetTopLayerView()->Owner().Find(label)->GetInTree<UILabel>()->Text();
    }
};

}  // namespace

TEST_F(AuthenticationTest, TellsOnceWhatAnAccountBrings) {
    Begin();
    for (int i = 0; i < 5; ++i) scene.Frame();
    Tap("Frame");  // its cross: not before all is told
    EXPECT_EQ(Top(), "AuthenticationInfoView");
    account.userChanged.Raise(std::nullopt);  // his session of yesterday is back
    EXPECT_EQ(Top(), "");
    EXPECT_TRUE(conversation->IsTerminated());

    Begin();
    scene.Frame();
    const SceneObject& next = *UIViewManager::Instance().GetTopLayerView()->Owner().Find("Continue");
    for (int i = 0; i < 300 && !next.IsActive(); ++i) scene.Frame();
    EXPECT_LT(next.GetInTree<UIButton>()->Owner().LocalScale().x, 0.5f) << "it is seen before it pops in";
    EXPECT_EQ(Top(), "AuthenticationInfoView") << "he hasn't read it";
    Tap("Continue");
    EXPECT_EQ(Top(), "LoginView");
    Tap("Info");
    EXPECT_EQ(Top(), "AuthenticationInfoView");
    Tap("Continue");
    EXPECT_EQ(Top(), "LoginView");
}

TEST_F(AuthenticationTest, ChangesNothingForWhoClosesTheDialog) {
    for (const bool isClosedByHim : {true, false}) {
        BeginAgain();
        EXPECT_EQ(Top(), "LoginView");
        if (isClosedByHim)
            Tap("Frame");  // its cross
        else
            UIViewManager::Instance().CloseAll();  // another screen comes
        EXPECT_EQ(Top(), "");
        EXPECT_TRUE(conversation->IsTerminated());
        EXPECT_FALSE(result.value.Succeeded);
        EXPECT_EQ(result.value.ExternalAccountType, "");
    }
}

// The player compares both games, and keeps this device's.
TEST_F(AuthenticationTest, PromisesNothingToWhoIsSignedOutAgain) {
    struct Settings final : IUserSettings {
        explicit Settings(PretendAccount& account) : account(account) {}
        PretendAccount& account;
        const std::string nobody;
        const std::string& Owner() const override { return nobody; }
        const std::string& FormerOwners() const override { return nobody; }
        Routine SyncUserSettingsAndWaitForFinish() override {
            co_yield NextFrame{};
            account.isLoggedIn = false;
        }
        void SaveLocalSettings() override {}
        void SyncUserSettings() override {}
        Json GetPrivateSettings() const override { return {}; }
        Json GetPublicSettings() const override { return {}; }
        bool Restore(const Json&) override { return false; }
        void* GetState(const TypeInfo&) override { return nullptr; }
        Json GetFriendState(const TypeInfo&, const CloudUser&) const override { return {}; }
    };
    repository.Register<IUserSettings>(std::make_shared<Settings>(account));
    BeginAgain();
    EXPECT_EQ(Top(), "LoginView");
    Tap("Platform1");
    EXPECT_EQ(Top(), "");
    EXPECT_TRUE(conversation->IsTerminated());
    EXPECT_FALSE(result.value.Succeeded);
}

TEST_F(AuthenticationTest, SignsInAndOutAndTakesACancelForWhatItIs) {
    BeginAgain();
    EXPECT_EQ(Top(), "LoginView");
    account.nextOutcome = SignInOutcome::Cancelled;
    Tap("Platform1");
    EXPECT_EQ(Top(), "LoginView");
    EXPECT_FALSE(conversation->IsTerminated());
    account.nextOutcome = SignInOutcome::Succeeded;
    Tap("Platform1");
    EXPECT_EQ(Top(), "AuthenticationResultView");
    EXPECT_EQ(Read("Info"), "You have successfully signed in to Seagull Post.");
    EXPECT_FALSE(conversation->IsTerminated());
    Tap("Close");
    EXPECT_EQ(Top(), "");
    EXPECT_TRUE(conversation->IsTerminated());
    EXPECT_TRUE(result.value.Succeeded);
    EXPECT_EQ(result.value.ExternalAccountType, "facebook");

    account.nextOutcome = SignInOutcome::Failed;
    Begin();
    EXPECT_EQ(Top(), "LogoutView");
    Tap("Platform");
    EXPECT_EQ(Top(), "AuthenticationResultView");
    EXPECT_EQ(Read("Info"), "An error occurred when trying to sign out.");
    UIViewManager::Instance().CloseAll();
    EXPECT_EQ(Top(), "");
    EXPECT_TRUE(conversation->IsTerminated());
    EXPECT_FALSE(result.value.Succeeded);
}

TEST_F(AuthenticationTest, MyAccountStaysUntilThePlayerIsSignedOut) {
    account.isLoggedIn = true;
    ManagerRepository::Get<AccountViewControllerFactory>()->CreateAccountViewController()->Initialize();
    EXPECT_EQ(Top(), "MyAccountView");
    Tap("Platform");
    EXPECT_EQ(Top(), "LogoutView");
    Tap("Frame");
    EXPECT_EQ(Top(), "MyAccountView");
    Tap("Delete");
    EXPECT_EQ(Top(), "DeleteAccountConfirmationView");
    Tap("Keep");
    EXPECT_EQ(Top(), "MyAccountView");
    EXPECT_TRUE(account.isLoggedIn);

    account.nextOutcome = SignInOutcome::Failed;
    Tap("Delete");
    for (int i = 0; i < 30; ++i) scene.Frame();
    const auto* confirm =
        UIViewManager::Instance().GetTopLayerView()->Owner().Find("Confirm")->GetInTree<BoxCollider>();
    EXPECT_FALSE(confirm->IsEnabled()) << "a double click on the button before would delete the account";
    EXPECT_EQ(Top(), "DeleteAccountConfirmationView");
    EXPECT_TRUE(confirm->IsEnabled());
    Tap("Confirm");
    EXPECT_EQ(Top(), "DeleteAccountResultView");
    EXPECT_EQ(Read("Info"), "Failed to delete account data. You had been logged out.");
    Tap("Close");
    EXPECT_EQ(Top(), "");

    for (const auto& [button, view] :
         {std::pair("Platform", "LogoutView"), std::pair("Delete", "DeleteAccountConfirmationView")}) {
        account.isLoggedIn = true;
        ManagerRepository::Get<AccountViewControllerFactory>()->CreateAccountViewController()->Initialize();
        EXPECT_EQ(Top(), "MyAccountView");
        Tap(button);
        EXPECT_EQ(Top(), view);
        account.isLoggedIn = false;  // the network has ended his session
        account.userChanged.Raise(std::nullopt);
        EXPECT_EQ(Top(), "");
    }
}

TEST_F(AuthenticationTest, WhatThePlayerWantedComesFirst) {
    const auto first = [] {
        const auto* view = UIViewManager::Instance().FindView<FacebookLoginInfoView>();
        const SceneObject* highest = nullptr;
        for (const auto& pitch : view->Owner().Find("Pitches")->Children()) {
            if (!highest || pitch->LocalPosition().y > highest->LocalPosition().y) highest = pitch.get();
        }
        return highest->Name();
    };
    UIViewManager::Instance().ShowView<FacebookLoginInfoView>();
    EXPECT_EQ(Top(), "FacebookLoginInfoView");
    EXPECT_EQ(first(), "0Cloud");
    UIViewManager::Instance().CloseAll();
    const auto view = UIViewManager::Instance().ShowView<FacebookLoginInfoView>(LoginContext::Lives);
    EXPECT_EQ(Top(), "FacebookLoginInfoView");
    EXPECT_EQ(first(), "0Lives");

    account.nextOutcome = SignInOutcome::Cancelled;
    Tap("Connect");
    EXPECT_EQ(Top(), "FacebookLoginInfoView");
    UIViewManager::Instance().ShowView<MessageBoxView>(std::string(), std::string(), std::string("Buy"));
    EXPECT_EQ(Top(), "MessageBoxView");
    Tap("Button0");
    EXPECT_EQ(Top(), "FacebookLoginInfoView");
    account.nextOutcome = SignInOutcome::Failed;
    Tap("Connect");
    EXPECT_EQ(Top(), "MessageBoxView");
    EXPECT_EQ(Read("Button0"), "OK") << "the message before had another button";
    Tap("Button0");
    EXPECT_EQ(Top(), "FacebookLoginInfoView");
    account.nextOutcome = SignInOutcome::Succeeded;
    Tap("Connect");
    EXPECT_EQ(Top(), "");
    EXPECT_EQ(view.ClosingNumber(), 1);
}
