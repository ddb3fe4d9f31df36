#include <gtest/gtest.h>

#include "accounts/AccountSystemBuilder.h"
#include "base/Log.h"
#include "runtime/Fiber.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Network final : IExternalAccount {
    std::string user;
    std::string AccountType() const override { return "facebook"; }
    bool IsAccountSupportedOnPlatform() const override { return true; }
    bool IsInitialized() const override { return true; }
    bool IsSessionValid() const override { return !user.empty(); }
    std::optional<ExternalUser> GetUser() const override {
        return ExternalUser{.id = user, .accessToken = "token", .accountType = AccountType()};
    }
    std::vector<ExternalUser> GetFriendsUsers() const override { return {}; }
    Routine DoLogin(EnumeratorResult<SignInOutcome> outcome) override {
        user = "ann";
        outcome.value = SignInOutcome::Succeeded;
        co_return;
    }
    Routine DoLogout(LogoutOptions, EnumeratorResult<SignInOutcome> outcome) override {
        user.clear();
        outcome.value = SignInOutcome::Succeeded;
        co_return;
    }
};

struct Backend final : ICloudRequestRunner {
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        co_yield NextFrame{};
        request->Answer(R"({"returnCode":0,"user":{"_id":"ann","authSecret":"hush"},"friends":[{"_id":"bob"}],)"
                        R"("profile":{"_id":"p","userName":"Ann"}})");
    }
};
struct Synchronizer final : ICloudSynchronizer {
    std::vector<std::shared_ptr<ICloudSynchronizable>> entries;
    void RegisterCloudSynchronizable(std::shared_ptr<ICloudSynchronizable> added, int) override {
        entries.push_back(added);
    }
    Routine Synchronize(EnumeratorResult<bool>, bool) override { co_return; }
};
struct Device final : IDeviceCache, IDeviceState, IDeviceRegistrator {
    std::optional<CloudDevice> device;
    const std::optional<CloudDevice>& GetDevice() const override { return device; }
    void ResetDevice() override { device.reset(); }
    Routine CreateOrUpdateDevice() override { co_return; }
};

void RunToEnd(Routine routine) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(std::move(routine));
    fiber.StepUntilTerminated();
}

struct AccountTest : testing::Test {
    AccountTest() {
        VantrelPlayerPrefs::DeleteAll();
        accounts.externalAccountRegistry->RegisterExternalAccount(network);
        const auto factory = std::make_shared<RequestFactory>(std::make_shared<Backend>());
        const auto device = std::make_shared<Device>();
        users = UserSynchronizationSystemBuilder(
                    factory, synchronizer, std::make_shared<AuthenticationProviderRepository>(),
                    std::make_shared<ContextDecorator>(), accounts.externalAccountRepository)
                    .Build();
        friends = FriendsSynchronizationSystemBuilder(factory, synchronizer).Build();
        profile = ProfileSynchronizationSystemBuilder(synchronizer, factory, analytics).Build().profileAccess;
        account =
            AccountSystemBuilder(device, device, accounts.externalAccountRepository, users.userCache, users.userEvents,
                                 users.userRegistrator, users.userState, friends.friendsCache, friends.friendsEvents,
                                 friends.friendsDataDownloader, profile, users.userDeletion, device)
                .Build()
                .account;
    }
    void SignIn() {
        EnumeratorResult<SignInOutcome> outcome;
        RunToEnd(account->DoLogin("facebook", outcome));
        RunToEnd(profile->Synchronize(EnumeratorResult<std::optional<Profile>>()));
        EXPECT_TRUE(outcome.value == SignInOutcome::Succeeded && account->IsUserLoggedIn() &&
                    profile->HasValidLocalProfile());
        EXPECT_EQ(account->GetFriendsUsers().size(), 1u);
    }
    void ExpectNobody() {
        EXPECT_FALSE(account->HasValidCloudUser());
        EXPECT_TRUE(account->GetFriendsUsers().empty());
        EXPECT_FALSE(profile->HasValidLocalProfile());
    }

    const Log::Capture log;
    std::shared_ptr<Network> network = std::make_shared<Network>();
    std::shared_ptr<Synchronizer> synchronizer = std::make_shared<Synchronizer>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    ExternalAccountsSynchronizationSystem accounts =
        ExternalAccountsSynchronizationSystemBuilder(analytics, std::make_shared<ExternalAnalytics>()).Build();
    UserSynchronizationSystem users;
    FriendsSynchronizationSystem friends;
    std::shared_ptr<IProfileAccess> profile;
    std::shared_ptr<IAccount> account;
};

}  // namespace

// He may sign out here, or elsewhere while the game isn't running: then a run of the synchronizer notices it.
TEST_F(AccountTest, NothingStaysOfWhoHasLeft) {
    SignIn();
    RunToEnd(account->DoLogout({}, {}));
    ExpectNobody();

    SignIn();
    network->user.clear();
    for (const auto& entry : synchronizer->entries) {
        if (entry->GetSynchronizationFrequency() == SynchronizationFrequency::Resume)
            RunToEnd(entry->RunSynchronization(EnumeratorResult<std::any>()));
    }
    ExpectNobody();
}
