#include "cloud/sync/UserSynchronization.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "cloud/sync/ExternalAccountsSynchronizationSystemBuilder.h"
#include "cloud/sync/PretendSynchronizer.h"
#include "cloud/sync/UserSynchronizationSystemBuilder.h"
#include "runtime/RunToEnd.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Network final : IExternalAccount {
    explicit Network(std::string type, std::string user = {}) : type(std::move(type)), user(std::move(user)) {}
    std::string AccountType() const override { return type; }
    bool IsAccountSupportedOnPlatform() const override { return type != "apple"; }
    bool IsInitialized() const override { return isInitialized; }
    bool IsSessionValid() const override { return !user.empty(); }
    std::optional<ExternalUser> GetUser() const override {
        return ExternalUser{.displayName = "Ann Lee", .id = user, .accessToken = token, .accountType = type};
    }
    std::vector<ExternalUser> GetFriendsUsers() const override { return {{.id = "7"}, {.id = "9"}}; }
    Routine DoLogin(EnumeratorResult<SignInOutcome> outcome) override {
        user = "42";
        outcome.value = SignInOutcome::Succeeded;
        co_return;
    }
    Routine DoLogout(LogoutOptions options, EnumeratorResult<SignInOutcome> outcome) override {
        user.clear();
        wasSilent = options.silentLogout;
        outcome.value = SignInOutcome::Succeeded;
        co_return;
    }
    std::string type, user, token = "tok";
    bool isInitialized = true, wasSilent = false;
};

struct UserBackend final : ICloudRequestRunner {
    std::string heard, answer;
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        heard += request->endpoint + " ";
        co_yield NextFrame{};
        request->Answer(answer);
    }
};

constexpr const char* ann = R"({"returnCode":0,"user":{"_id":"ann","authSecret":"hush","displayName":"Ann Lee"}})";

struct UserSynchronization : testing::Test {
    UserSynchronization() {
        accounts.externalAccountRegistry->RegisterExternalAccount(network);
        Restart();
    }
    void Restart() {
        authentication = std::make_shared<AuthenticationProviderRepository>();
        context = std::make_shared<ContextDecorator>();
        synchronizer = std::make_shared<PretendSynchronizer>();
        users = UserSynchronizationSystemBuilder({std::make_shared<RequestFactory>(backend), synchronizer,
                                                  authentication, context, accounts.externalAccountRepository})
                    .Build();
        const auto note = [this](std::string what) {
            return [this, what](const std::optional<CloudUser>& user) {
                events += what + ":" + (user ? user->cloudId : "nobody") + " ";
            };
        };
        users.userEvents->userChanged.SubscribeForever(note("changed"));
        users.userEvents->userUpdated.SubscribeForever(note("updated"));
        users.userEvents->userExpired.SubscribeForever(note("expired"));
    }
    bool Register(const std::string& answer) {
        backend->answer = answer;
        EnumeratorResult<bool> isSuccessful;
        RunToEnd(users.userRegistrator->CreateOrUpdateUser(isSuccessful));
        return isSuccessful.value;
    }
    // What was sent and raised since the last time.
    std::string Hear() { return std::exchange(backend->heard, {}) + std::exchange(events, {}); }

    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<Network> network = std::make_shared<Network>("facebook", "42");
    ExternalAccountsSynchronizationSystem accounts =
        ExternalAccountsSynchronizationSystemBuilder({analytics, std::make_shared<ExternalAnalytics>()}).Build();
    std::shared_ptr<UserBackend> backend = std::make_shared<UserBackend>();
    std::shared_ptr<AuthenticationProviderRepository> authentication;
    std::shared_ptr<ContextDecorator> context;
    std::shared_ptr<PretendSynchronizer> synchronizer;
    UserSynchronizationSystem users;
    std::string events;
};

}  // namespace

TEST_F(UserSynchronization, RegistersWhateverIsNew) {
    const std::string sent = "/users/v4/create-or-update ";
    EXPECT_FALSE(authentication->CanAuthenticate(AuthenticationMode::User));
    EXPECT_TRUE(Register(ann));
    EXPECT_EQ(Hear(), sent + "changed:ann ");
    EXPECT_NE(VantrelPlayerPrefs::GetSecuredString("UserAccountsGeneralPersistedState")
                  .find("53157b47e5b514ba97fd006f4e80b8f2c0d977e5"),
              std::string::npos);

    Restart();
    EXPECT_EQ(authentication->GetAuthenticationProvider(AuthenticationMode::User).GetSecretPart(), "hush");
    EXPECT_EQ(Json(context->GetContextDecorationData()).Write(), R"({"userId":"ann"})");
    EXPECT_TRUE(Register(ann));
    EXPECT_EQ(Hear(), "") << "nothing is new";

    network->token = "another";
    const Log::Capture log;
    for (const char* refusal :
         {R"({"returnCode":-1})", R"({"returnCode":0})", R"({"returnCode":0,"user":{"_id":"ann"}})"}) {
        EXPECT_FALSE(Register(refusal));
        EXPECT_EQ(Hear(), sent);
    }
    EXPECT_FALSE(Register(R"({"returnCode":-13})"));
    EXPECT_EQ(Hear(), sent + "expired:ann ");
    EXPECT_TRUE(Register(ann));
    EXPECT_EQ(Hear(), sent + "updated:ann ");
}

TEST_F(UserSynchronization, DropsAnAnswerThatComesAfterTheLogout) {
    backend->answer = ann;
    EnumeratorResult<std::any> result;
    RunToEnd(synchronizer->entries[0]->RunSynchronization(result));
    ASSERT_TRUE(result.value.has_value());
    network->user.clear();
    synchronizer->entries[0]->Deliver(result.value);
    EXPECT_FALSE(users.userCache->HasValidUser());

    // He has deleted his account meanwhile, and signs in to a new one.
    network->user = "42", network->token = "next";
    EXPECT_TRUE(Register(R"({"returnCode":0,"user":{"_id":"newAnn","authSecret":"psst"}})"));
    synchronizer->entries[0]->Deliver(result.value);
    EXPECT_EQ(users.userCache->GetUser()->cloudId, "newAnn");
}

// The backend gives whoever it has forgotten another id.
TEST_F(UserSynchronization, KnowsWhoIsRegisteredAnew) {
    const auto registerAs = [this](std::string id, std::string account, std::string externalId) {
        network->token += "x";
        EXPECT_TRUE(Register(fmt::format(
            R"({{"returnCode":0,"user":{{"_id":"{}","authSecret":"s","accountType":"{}","externalId":"{}"}}}})", id,
            account, externalId)));
        EXPECT_EQ(users.userCache->GetUser()->cloudId, id);
        return users.userCache->GetUser()->PlayerId();
    };
    const auto signOut = [this] { RunToEnd(users.userState->ClearUser({})); };
    EXPECT_EQ(registerAs("ann", "facebook", "42"), "ann");
    EXPECT_EQ(registerAs("ann2", "facebook", "42"), "ann");
    Restart();
    EXPECT_EQ(registerAs("ann3", "facebook", "42"), "ann");
    signOut();
    EXPECT_EQ(registerAs("bob", "apple", "42"), "bob");
    EXPECT_EQ(registerAs("cleo", "facebook", "43"), "cleo");
    EXPECT_EQ(registerAs("dan", "", ""), "dan");
    EXPECT_EQ(registerAs("eve", "", ""), "eve");
    signOut();
    EXPECT_EQ(registerAs("ann4", "facebook", "42"), "ann");
    EXPECT_EQ(registerAs("ann", "facebook", "42"), "ann") << "a backup was restored, and another one";

    // She has deleted her account here.
    users.userDeletion->Prepare(*users.userCache->GetUser());
    signOut();
    RunToEnd(users.userDeletion->DeleteUser({}));
    EXPECT_EQ(registerAs("ann5", "facebook", "42"), "ann5");
}

TEST_F(UserSynchronization, ForgetsWhoHasSignedOut) {
    const std::string sent = "/users/v1/logout-from-device ";
    Register(ann);
    Hear();
    const auto check = synchronizer->entries[1];
    RunToEnd(check->RunSynchronization({}));
    EXPECT_EQ(Hear(), "");

    network->user.clear();
    network->isInitialized = false;
    backend->answer = R"({"returnCode":-1})";
    Fiber checking(FiberBucket::Manual), second(FiberBucket::Manual);
    checking.Start(check->RunSynchronization({}));
    checking.Step();
    EXPECT_EQ(Hear(), "") << "he may be signed in still";
    network->isInitialized = true;
    checking.Step();
    second.Start(users.userState->ClearUser({}));
    second.StepUntilTerminated();
    EXPECT_EQ(Hear(), sent) << "once";
    checking.StepUntilTerminated();
    EXPECT_EQ(Hear(), "changed:nobody ");
    EXPECT_FALSE(authentication->CanAuthenticate(AuthenticationMode::User));
    Restart();
    EXPECT_FALSE(users.userCache->HasValidUser());

    EnumeratorResult<DeleteUserResult> deletion;
    backend->answer = R"({"returnCode":-12,"errorInfo":"no"})";
    users.userDeletion->Prepare({.cloudId = "ann"});
    RunToEnd(users.userDeletion->DeleteUser(deletion));
    EXPECT_FALSE(deletion.value.succeed);
    EXPECT_EQ(deletion.value.error, "no");
}

// The game ended between the player's sign-out and his deletion.
TEST_F(UserSynchronization, DeletesAtTheNextStartWhoWantedIt) {
    const Log::Capture log;
    const std::string sent = "/users/v2/delete ";
    const auto startAgain = [&](const std::string& answer) {
        backend->answer = answer;
        Restart();
        RunToEnd(synchronizer->entries.back()->RunSynchronization({}));
        return Hear();
    };
    users.userDeletion->Prepare({.cloudId = "ann", .externalId = "42", .accountType = "facebook"});
    network->user.clear();
    EXPECT_EQ(startAgain(R"({"returnCode":-10000})"), sent);
    EXPECT_EQ(startAgain(R"({"returnCode":-2})"), sent) << "there was no connection";
    std::string deleted;
    const auto note = [&](const CloudUser& user) { deleted += user.cloudId; };
    backend->answer = R"({"returnCode":-404})";
    Restart();
    const Subscription deletion = users.userDeletion->userDeleted.Subscribe(note);
    RunToEnd(synchronizer->entries.back()->RunSynchronization({}));
    EXPECT_EQ(Hear(), sent) << "the backend had trouble";
    EXPECT_EQ(deleted, "ann") << "it had deleted her nevertheless";
    EXPECT_EQ(startAgain(""), "");

    users.userDeletion->Prepare({.cloudId = "ann", .externalId = "42", .accountType = "facebook"});
    network->user = "42";
    EXPECT_EQ(startAgain(""), "") << "he is back";
    network->user.clear();
    EXPECT_EQ(startAgain(""), "");
}

TEST_F(UserSynchronization, WhoSignsInWaitsUntilTheOneBeforeIsForgotten) {
    Register(ann);
    Fiber signingOut(FiberBucket::Manual), signingIn(FiberBucket::Manual);
    signingOut.Start(users.userState->ClearUser({}));
    signingOut.Step();
    network->user = "43";
    backend->answer = R"({"returnCode":0,"user":{"_id":"bob","authSecret":"psst"}})";
    EnumeratorResult<bool> isSuccessful;
    signingIn.Start(users.userRegistrator->CreateOrUpdateUser(isSuccessful));
    for (int i = 0; i < 5; ++i) signingIn.Step();
    signingOut.StepUntilTerminated();
    signingIn.StepUntilTerminated();
    EXPECT_TRUE(isSuccessful.value);
    ASSERT_TRUE(users.userCache->HasValidUser());
    EXPECT_EQ(users.userCache->GetUser()->cloudId, "bob");
}

TEST_F(UserSynchronization, SignsInWithOneAccountAtATime) {
    const auto& repository = accounts.externalAccountRepository;
    const auto second = std::make_shared<Network>("other", "8");
    accounts.externalAccountRegistry->RegisterExternalAccount(second);
    accounts.externalAccountRegistry->RegisterExternalAccount(std::make_shared<Network>("apple", "5"));
    const Log::Capture log;
    EXPECT_EQ(repository->GetLoggedInAccountType(), "facebook");
    EXPECT_TRUE(second->user.empty() && second->wasSilent);

    EnumeratorResult<SignInOutcome> outcome;
    RunToEnd(repository->PerformLogout({}, outcome));
    EXPECT_EQ(outcome.value, SignInOutcome::Succeeded);
    RunToEnd(repository->PerformLogout({}, outcome));
    EXPECT_EQ(outcome.value, SignInOutcome::Failed) << "nobody is signed in";
    for (const char* wrong : {"apple", "unknown"}) RunToEnd(repository->PerformLogin(wrong, outcome));
    EXPECT_EQ(outcome.value, SignInOutcome::Failed);
    RunToEnd(repository->PerformLogin("other", outcome));
    EXPECT_EQ(outcome.value, SignInOutcome::Succeeded);
    ASSERT_EQ(analytics->events.size(), 2u);
    EXPECT_EQ(analytics->events[0].name, "externalUserDeregistered");
    EXPECT_EQ(analytics->events[1].name + analytics->events[1].parameters["AccountType"].ToText(),
              "externalUserRegisteredother");
}
