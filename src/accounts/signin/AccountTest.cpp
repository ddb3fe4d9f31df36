#include <gtest/gtest.h>

#include "accounts/AccountSystemBuilder.h"
#include "accounts/FacebookSynchronizationSystemBuilder.h"
#include "accounts/FacebookSystemBuilder.h"
#include "accounts/SocialAccount.h"
#include "accounts/social/ScriptedNetwork.h"
#include "base/Log.h"
#include "cloud/sync/ExternalAccountsSynchronizationSystemBuilder.h"
#include "cloud/sync/FriendsSynchronizationSystemBuilder.h"
#include "cloud/sync/PretendSynchronizer.h"
#include "cloud/sync/ProfileSynchronizationSystemBuilder.h"
#include "cloud/sync/UserSynchronizationSystemBuilder.h"
#include "engine/scene/Scene.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "runtime/Fiber.h"
#include "runtime/FiberHelper.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Backend final : ICloudRequestRunner {
    std::vector<std::string> endpoints;
    std::string user = "1";
    std::deque<int> registrations;  // the codes that the next ones are answered with; after these, all go well
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        endpoints.push_back(request->endpoint);
        co_yield NextFrame{};
        int code = 0;
        if (request->endpoint == "/users/v4/create-or-update" && !registrations.empty())
            code = registrations.front(), registrations.pop_front();
        request->Answer(
            fmt::format(R"({{"returnCode":{},"user":{{"_id":"{}","authSecret":"hush","accountType":"facebook"}},)"
                        R"("friends":[{{"_id":"2","externalId":"ben"}}],"profile":{{"_id":"p","userName":"Mia"}}}})",
                        code, user));
    }
};
struct Device final : IDeviceCache, IDeviceState, IDeviceRegistrator {
    std::optional<CloudDevice> device;
    const std::optional<CloudDevice>& GetDevice() const override { return device; }
    void ResetDevice() override { device.reset(); }
    Routine CreateOrUpdateDevice() override { co_return; }
};
struct Tracking final : ITrackingStatus {
    TrackingAuthorizationStatus GetTrackingAuthorizationStatus() const override {
        return TrackingAuthorizationStatus::Denied;
    }
};
// What the player is told, and which buttons he presses.
struct Dialogs final : IBasicDialogViewController, ISpinnerViewController {
    std::vector<std::string> titles;
    std::string message;           // of the last one
    std::deque<std::any> buttons;  // nothing: something else closes the dialog
    int spinners = 0;
    UIView* ShowBasicDialogView(std::string title, std::string text, std::string, std::string) override {
        titles.push_back(title);
        message = text;
        return nullptr;
    }
    Routine WaitForClosingResult(Handle<UIView>, EnumeratorResult<std::any> result) override {
        co_yield NextFrame{};
        result.value = 0;
        if (!buttons.empty()) result.value = buttons.front(), buttons.pop_front();
    }
    void CloseBasicDialogView(Handle<UIView>) override {}
    Routine TellUnasked(std::string title, std::string, std::string) override {
        titles.push_back(title);
        return {};
    }
    UIView* ShowSpinnerView(std::string) override {
        ++spinners;
        return nullptr;
    }
    void CloseSpinnerView(Handle<UIView>) override { --spinners; }
};

Routine FinishSlowly(const IAccount& account, int* finished) {
    co_yield FiberHelper::WaitForFrames(10);
    if (account.HasValidCloudUser()) ++*finished;
}

using enum SignInOutcome;

struct AccountTest : testing::Test {
    AccountTest() {
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
        web->respond = [this](ScriptedWebRequest& request) { network->Respond(request); };
        const auto constants = std::make_shared<ConstantsProvider>(
            ConstantsProvider::Constants{{"SOCIAL_URL", "https://host"}, {"FACEBOOK_APP_DISPLAY_NAME", "Dabbleroo"}});
        const auto requests = std::make_shared<VantrelRequest>(web, VantrelRequestConfiguration{});
        const auto graph = FacebookSystemBuilder({requests, network, constants}).Build().socialGraph;
        social =
            FacebookSynchronizationSystemBuilder({graph, network, dialogs, dialogs, accounts.externalAccountRegistry,
                                                  synchronizer, constants, externalAnalytics, tracking})
                .Build();
        const auto factory = std::make_shared<RequestFactory>(backend);
        const auto device = std::make_shared<Device>();
        const auto users = UserSynchronizationSystemBuilder(
                               {factory, synchronizer, std::make_shared<AuthenticationProviderRepository>(),
                                std::make_shared<ContextDecorator>(), accounts.externalAccountRepository})
                               .Build();
        const auto friends = FriendsSynchronizationSystemBuilder({factory, synchronizer}).Build();
        profile = ProfileSynchronizationSystemBuilder({synchronizer, factory, analytics}).Build().profileAccess;
        account = AccountSystemBuilder({device, device, accounts.externalAccountRepository, users.userCache,
                                        users.userEvents, users.userRegistrator, users.userState, friends.friendsCache,
                                        friends.friendsEvents, friends.friendsDataDownloader, profile,
                                        users.userDeletion, device, dialogs, dialogs, analytics})
                      .Build()
                      .account;
        subscriptions.push_back(account->loggedIn.Subscribe([this] { heard += "in "; }));
        subscriptions.push_back(account->loggedOut.Subscribe([this] { heard += "out "; }));
    }
    ~AccountTest() override { EXPECT_EQ(dialogs->spinners, 0); }

    void Run(const Routine& routine) {
        const auto fiber = Fiber::Run(routine);
        for (int i = 0; i < 30; ++i) scene.Frame();
        EXPECT_TRUE(fiber->IsTerminated());
    }
    SignInOutcome LogIn() {
        EnumeratorResult<SignInOutcome> outcome;
        Run(account->DoLogin("facebook", outcome));
        EXPECT_EQ(account->IsUserLoggedIn(), outcome.value == Succeeded);
        return outcome;
    }
    SignInOutcome LogOut(LogoutOptions options = {}) {
        EnumeratorResult<SignInOutcome> outcome;
        Run(account->DoLogout(outcome, options));
        return outcome;
    }
    // What happens on each return to the game.
    void Synchronize() {
        for (const auto& entry : synchronizer->entries) {
            if (entry->GetSynchronizationFrequency() == SynchronizationFrequency::Resume)
                Run(entry->RunSynchronization(EnumeratorResult<std::any>()));
        }
    }
    void ExpectNobody() {
        EXPECT_FALSE(account->HasValidCloudUser() || account->IsUserLoggedIn());
        EXPECT_TRUE(account->GetFriendsUsers().empty());
        EXPECT_FALSE(profile->HasValidLocalProfile());
        EXPECT_FALSE(social.cache->HasValidFacebookUser());
        EXPECT_EQ(VantrelPlayerPrefs::GetSecuredString("FacebookSyncronizationPersistedStateKey").find("Oakley"),
                  std::string::npos);
    }

    Scene scene;
    const Log::Capture log;
    std::shared_ptr<ScriptedNetwork> network = std::make_shared<ScriptedNetwork>();
    std::shared_ptr<ScriptedWeb> web = std::make_shared<ScriptedWeb>();
    std::shared_ptr<Backend> backend = std::make_shared<Backend>();
    std::shared_ptr<Dialogs> dialogs = std::make_shared<Dialogs>();
    std::shared_ptr<PretendSynchronizer> synchronizer = std::make_shared<PretendSynchronizer>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<ExternalAnalytics> externalAnalytics = std::make_shared<ExternalAnalytics>();
    std::shared_ptr<Tracking> tracking = std::make_shared<Tracking>();
    ExternalAccountsSynchronizationSystem accounts =
        ExternalAccountsSynchronizationSystemBuilder({analytics, std::make_shared<ExternalAnalytics>()}).Build();
    FacebookSynchronizationSystem social;
    std::shared_ptr<IProfileAccess> profile;
    std::shared_ptr<IAccount> account;
    std::vector<Subscription> subscriptions;
    std::string heard;
};

}  // namespace

// The player may sign out here or elsewhere. The next return to the game notices the latter.
TEST_F(AccountTest, NothingStaysOfWhoHasLeft) {
    EXPECT_EQ(LogIn(), Succeeded);
    Run(profile->Synchronize(EnumeratorResult<std::optional<Profile>>()));
    EXPECT_TRUE(profile->HasValidLocalProfile());
    EXPECT_EQ(account->GetFriendsUsers().size(), 1u);
    EXPECT_EQ(account->GetExternalUser()->displayName, "Mia Berg");
    EXPECT_EQ(account->GetFriendsExternalUsers().at(0).id, "ben");
    EXPECT_EQ(LogOut(), Succeeded);
    ExpectNobody();

    EXPECT_EQ(LogIn(), Succeeded);
    Run(profile->Synchronize(EnumeratorResult<std::optional<Profile>>()));
    network->hasTokenEnded = true;
    Synchronize();
    ExpectNobody();
    EXPECT_EQ(heard, "in out in ");
}

// The run of the synchronizer that finds the session ended, as a return to the game starts it.
TEST_F(AccountTest, WhatHeHasDoneIsFinishedThoughHisSessionHasEnded) {
    int finished = 0;
    account->leaving.Register([&] { return FinishSlowly(*account, &finished); });
    for (const bool isKnownHere : {true, false}) {
        EXPECT_EQ(LogIn(), Succeeded);
        if (isKnownHere) network->token.clear();
        network->hasTokenEnded = true;
        std::vector<Routine> run;
        for (const auto& entry : synchronizer->entries)
            run.push_back(entry->RunSynchronization(EnumeratorResult<std::any>()));
        Run(FiberHelper::RunParallel(std::move(run)));
        EXPECT_FALSE(account->HasValidCloudUser());
        EXPECT_EQ(std::exchange(finished, 0), 1) << isKnownHere;
    }
}

TEST_F(AccountTest, AHookThatFailsKeepsNobodyFromLeavingAndComingBack) {
    account->leaving.Register([]() -> Routine { Fail("out of ink"); });
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(LogIn(), Succeeded);
        EXPECT_EQ(LogOut(), Succeeded);
        ExpectNobody();
    }
}

TEST_F(AccountTest, WhoSignsInWaitsForWhoIsLeaving) {
    EXPECT_EQ(LogIn(), Succeeded);
    account->leaving.Register([] { return FiberHelper::WaitForFrames(30); });
    network->hasTokenEnded = true;
    Fiber::Run(social.friendsUpdater->UpdateFriends(EnumeratorResult<SocialAnswer>()));
    for (int i = 0; i < 5; ++i) scene.Frame();
    EXPECT_FALSE(account->IsUserLoggedIn());
    network->hasTokenEnded = false;
    Fiber::Run(account->DoLogin("facebook", EnumeratorResult<SignInOutcome>()));
    for (int i = 0; i < 80; ++i) scene.Frame();
    EXPECT_TRUE(account->IsUserLoggedIn());
}

TEST_F(AccountTest, AsksBeforeItLogsOut) {
    EXPECT_EQ(LogIn(), Succeeded);
    // "No", and a change of the screen that closes the question.
    dialogs->buttons = {1, {}};
    EXPECT_EQ(LogOut(), Cancelled);
    EXPECT_EQ(LogOut(), Cancelled);
    EXPECT_TRUE(account->IsUserLoggedIn());
    EXPECT_EQ(dialogs->titles, std::vector<std::string>(2, "Logging out"));

    // Silently, and only on this device: the network isn't asked.
    const std::size_t before = web->requests.size();
    EXPECT_EQ(LogOut({.silentLogout = true, .logoutEverywhere = false}), Succeeded);
    EXPECT_EQ(web->requests.size(), before);
    EXPECT_EQ(dialogs->titles.size(), 2u);
    ExpectNobody();

    // While the network can't be reached, the player stays signed in.
    EXPECT_EQ(LogIn(), Succeeded);
    web->respond = [](ScriptedWebRequest& request) { request.Break("offline"); };
    EXPECT_EQ(LogOut(), Failed);
    EXPECT_EQ(dialogs->titles.back(), "Sorry");
    EXPECT_TRUE(account->IsUserLoggedIn());
    EXPECT_EQ(heard, "in out in ");
}

TEST_F(AccountTest, TellsWhyNobodyIsSignedIn) {
    network->signIn = {{.isCancelled = true}, {.error = "out of stamps"}};
    EXPECT_EQ(LogIn(), Cancelled);
    EXPECT_TRUE(dialogs->titles.empty());
    EXPECT_EQ(LogIn(), Failed);
    EXPECT_EQ(dialogs->titles, std::vector<std::string>{"Login failed"});
    EXPECT_NE(dialogs->message.find("authorized Dabbleroo"), std::string::npos) << dialogs->message;
    EXPECT_TRUE(backend->endpoints.empty());

    // The player has agreed, but the network doesn't tell who he is.
    network->tellsNothing = true;
    EXPECT_EQ(LogIn(), Failed);
    EXPECT_TRUE(network->hasTokenEnded && network->token.empty()) << "he is half signed in";
    EXPECT_EQ(dialogs->message.find("authorized"), std::string::npos) << "it isn't his fault: " << dialogs->message;
    EXPECT_EQ(heard, "");
}

TEST_F(AccountTest, DoesTheMissingHalfOfASignIn) {
    backend->registrations = {-1};
    EXPECT_EQ(LogIn(), Failed);
    EXPECT_EQ(LogIn(), Succeeded);
    EXPECT_EQ(network->asked.size(), 1u) << "the network asks him again";
    EXPECT_EQ(heard, "in ");

    Run(account->DoLogin("facebook", {}));
    EXPECT_EQ(network->asked.size(), 1u);
    EXPECT_EQ(heard, "in ");
}

TEST_F(AccountTest, HalfASignInIsNoneForAnotherAccount) {
    backend->registrations = {-1};
    EXPECT_EQ(LogIn(), Failed);
    EnumeratorResult<SignInOutcome> outcome;
    Run(account->DoLogin("apple", outcome));  // there is none here
    EXPECT_EQ(outcome.value, Failed);
    EXPECT_TRUE(network->token.empty());
    EXPECT_FALSE(account->HasValidCloudUser());
    EXPECT_EQ(heard, "");
}

TEST_F(AccountTest, SignsInAnewWhenTheBackendDoesNotBelieveHim) {
    // During a sign-in, which already tells the player that it failed.
    backend->registrations = {-13};
    EXPECT_EQ(LogIn(), Failed);
    EXPECT_TRUE(dialogs->titles.empty());
    EXPECT_EQ(LogIn(), Succeeded);
    EXPECT_EQ(network->asked.size(), 2u);

    // While the player plays, when a new friend has to be sent to the backend.
    network->token = "old";
    backend->registrations = {-13};
    for (const auto& entry : synchronizer->entries) {
        if (entry->GetAuthenticationMode() == AuthenticationMode::Device)
            Run(entry->RunSynchronization(EnumeratorResult<std::any>()));
    }
    EXPECT_EQ(dialogs->titles, std::vector<std::string>{"Login Has Expired"});
    EXPECT_EQ(network->asked.size(), 3u);
    EXPECT_TRUE(account->IsUserLoggedIn());
    EXPECT_EQ(std::ranges::count(backend->endpoints, "/users/v4/create-or-update"), 4);
}

TEST_F(AccountTest, WhoSignsInWhereAnotherLoginHasExpiredDoesNotGetThatProfile) {
    EXPECT_EQ(LogIn(), Succeeded);
    Run(profile->Synchronize(EnumeratorResult<std::optional<Profile>>()));
    EXPECT_TRUE(profile->HasValidLocalProfile());
    network->token = "old";
    backend->registrations = {-13};
    backend->user = "2";
    for (const auto& entry : synchronizer->entries) {
        if (entry->GetAuthenticationMode() == AuthenticationMode::Device)
            Run(entry->RunSynchronization(EnumeratorResult<std::any>()));
    }
    EXPECT_EQ(account->GetCloudUser()->cloudId, "2");
    EXPECT_FALSE(profile->HasValidLocalProfile());
}

TEST_F(AccountTest, DeletesWhoseSessionHasEnded) {
    EXPECT_EQ(LogIn(), Succeeded);
    network->hasTokenEnded = true;
    EnumeratorResult<DeleteUserResponse> result;
    Run(account->DeleteUser(result));
    EXPECT_TRUE(result.value.logoutSucceeded && result.value.deleteUserSucceeded) << result.value.error;
    EXPECT_EQ(std::ranges::count(backend->endpoints, "/users/v2/delete"), 1);
    EXPECT_EQ(analytics->events.back().name, "deleteAccountSucceed");
    EXPECT_EQ(analytics->events.back().parameters["AccountType"], Json("facebook"));
    ExpectNobody();
    EXPECT_EQ(heard, "in out ");
    EXPECT_TRUE(dialogs->titles.empty());
}

TEST_F(AccountTest, AsksForThePermissionToSeeFriends) {
    network->granted = {"email"};
    EXPECT_EQ(LogIn(), Succeeded);
    EXPECT_TRUE(account->GetFriendsExternalUsers().empty());

    const auto update = [this] {
        EnumeratorResult<SocialAnswer> answer;
        Run(social.friendsUpdater->UpdateFriends(answer));
        return answer.value;
    };
    network->signIn = {{.isCancelled = true}};
    EXPECT_TRUE(update().isCancelled);
    EXPECT_TRUE(dialogs->titles.empty());
    EXPECT_TRUE(update().DidCompleteWithoutError());
    EXPECT_EQ(network->asked.back(), "user_friends");
    EXPECT_EQ(account->GetFriendsExternalUsers().size(), 1u);
    EXPECT_TRUE(dialogs->titles.empty());
    EXPECT_TRUE(update().DidCompleteWithoutError());
    EXPECT_EQ(network->asked.size(), 3u) << "he has allowed it already";

    network->hasTokenEnded = true;
    EXPECT_FALSE(update().DidCompleteWithoutError());
    EXPECT_EQ(network->asked.size(), 3u) << "he is asked for a permission where he isn't signed in";
}

TEST_F(AccountTest, TheNetworkRecognisesOnlyWhoAllowsIt) {
    EXPECT_FALSE(network->isTrackingAllowed);
    tracking->onStatusChanged.Raise(TrackingAuthorizationStatus::Authorized);
    EXPECT_TRUE(network->isTrackingAllowed);
    tracking->onStatusChanged.Raise(TrackingAuthorizationStatus::Restricted);
    EXPECT_FALSE(network->isTrackingAllowed);
}
