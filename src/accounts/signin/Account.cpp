#include <algorithm>

#include "accounts/AccountSystemBuilder.h"
#include "base/Log.h"
#include "runtime/Fiber.h"

namespace {

struct AccountServices {
    std::shared_ptr<IDeviceCache> devices;
    std::shared_ptr<IDeviceRegistrator> deviceRegistrator;
    std::shared_ptr<IExternalAccountRepository> externalAccounts;
    std::shared_ptr<IUserCache> users;
    std::shared_ptr<IUserEvents> userEvents;
    std::shared_ptr<IUserRegistrator> userRegistrator;
    std::shared_ptr<IUserState> userState;
    std::shared_ptr<IFriendsCache> friends;
    std::shared_ptr<IFriendsEvents> friendsEvents;
    std::shared_ptr<IFriendsDataDownloader> friendsDownloader;
    std::shared_ptr<IProfileAccess> profile;
    std::shared_ptr<IUserDeletion> deletion;
    std::shared_ptr<IDeviceState> deviceState;
};

class Account final : public IAccount, public std::enable_shared_from_this<Account> {
public:
    explicit Account(AccountServices given) : its(std::move(given)) {
        subscriptions.push_back(its.userEvents->userChanged.Subscribe([this](const std::optional<CloudUser>& user) {
            // Nothing of the one before stays, however he has left: a run of the synchronizer notices it, too.
            its.friendsDownloader->ResetData();
            user ? its.profile->ClearCachedCloudProfile() : its.profile->ClearCache();
            userChanged.Raise(user);
        }));
        subscriptions.push_back(its.userEvents->userUpdated.Subscribe(
            [this](const std::optional<CloudUser>& user) { userUpdated.Raise(user); }));
        subscriptions.push_back(its.profile->profileSynchronized.Subscribe([this] { profileSynced.Raise(); }));
        subscriptions.push_back(
            its.friendsEvents->friendsAndSettingsSynchronized.Subscribe([this] { friendsAndSettingsSynced.Raise(); }));
        subscriptions.push_back(its.externalAccounts->accountLoggedOut.Subscribe([this](const std::string& type) {
            Log::Info("Account: Account of type {} was logged out, logging out from device.", type);
            its.profile->ClearCache();  // the rest has to wait for the backend
            outsideLogout->Start(its.userState->ClearUser({}));
        }));
    }

    const std::optional<CloudUser>& GetCloudUser() const override { return its.users->GetUser(); }
    const std::optional<CloudDevice>& GetCloudDevice() const override { return its.devices->GetDevice(); }
    std::vector<CloudUser> GetFriendsUsers() const override { return its.friends->GetFriendsCloudUser(); }

    std::optional<ExternalUser> GetExternalUser() const override { return its.externalAccounts->GetUser(); }
    std::vector<ExternalUser> GetFriendsExternalUsers() const override {
        return its.externalAccounts->GetFriendsUsers();
    }

    const std::optional<Profile>& GetProfile() const override { return its.profile->GetLocalProfile(); }
    Routine SynchronizeProfile(EnumeratorResult<std::optional<Profile>> result) override {
        return its.profile->Synchronize(result);
    }
    Routine EnsureProfileExists(EnumeratorResult<std::optional<Profile>> result) override {
        return its.profile->EnsureProfileExists(result);
    }
    Routine SetProfileInformation(std::string name, std::optional<Avatar> avatar,
                                  EnumeratorResult<bool> isSuccessful) override {
        return its.profile->SetProfileInformation(std::move(name), std::move(avatar), isSuccessful);
    }

    bool IsUserLoggedIn() const override { return its.externalAccounts->IsSessionValid() && HasValidCloudUser(); }
    bool IsPlatformSupported(std::string_view platform) const override {
        return std::ranges::any_of(its.externalAccounts->GetRegisteredAccountTypes(), [&](const auto& account) {
            return account->AccountType() == platform && account->IsAccountSupportedOnPlatform();
        });
    }
    bool IsLoggedInToPlatform(std::string_view platform) const override {
        return !platform.empty() && its.externalAccounts->GetLoggedInAccountType() == platform;
    }

    Routine DoLogin(std::string platform, EnumeratorResult<SignInOutcome> outcome) override {
        outcome.value = SignInOutcome::Failed;
        co_yield its.deviceRegistrator->CreateOrUpdateDevice();
        EnumeratorResult<SignInOutcome> signedIn;
        co_yield its.externalAccounts->PerformLogin(std::move(platform), signedIn);
        if (signedIn.value != SignInOutcome::Succeeded) {
            outcome.value = signedIn.value;
            co_return;
        }
        EnumeratorResult<bool> isRegistered;
        co_yield its.userRegistrator->CreateOrUpdateUser(isRegistered);
        if (!isRegistered.value) co_return;
        outcome.value = SignInOutcome::Succeeded;
        its.profile->ClearCachedCloudProfile();  // he may have changed it elsewhere
        co_yield its.friendsDownloader->UpdateFriendDataNow();
        loggedIn.Raise();
    }

    Routine DoLogout(EnumeratorResult<SignInOutcome> outcome, LogoutOptions options) override {
        co_yield its.externalAccounts->PerformLogout(options, outcome);
        if (outcome.value != SignInOutcome::Succeeded) co_return;
        co_yield its.userState->ClearUser(options);
        loggedOut.Raise();
    }

    Routine DeleteUser(EnumeratorResult<DeleteUserResponse> result) override {
        result.value = {};
        if (!HasValidCloudUser()) co_return;
        const CloudUser user = *GetCloudUser();
        EnumeratorResult<SignInOutcome> signedOut;
        co_yield DoLogout(signedOut, {.silentLogout = true});
        result.value.logoutSucceeded = signedOut.value == SignInOutcome::Succeeded;
        if (!result.value.logoutSucceeded) {
            result.value.error = "Logout failed";
            co_return;
        }
        EnumeratorResult<DeleteUserResult> deleted;
        co_yield its.deletion->DeleteUser(user, deleted);
        result.value.deleteUserSucceeded = deleted.value.succeed;
        result.value.error = deleted.value.error;
    }

    Routine Clear() override {
        its.deviceState->ResetDevice();
        its.profile->ClearCache();
        co_yield its.userState->ClearUser({});
    }

private:
    AccountServices its;
    std::vector<Subscription> subscriptions;
    std::shared_ptr<Fiber> outsideLogout = std::make_shared<Fiber>();
};

}  // namespace

AccountSystem AccountSystemBuilder::Build() {
    return {std::make_shared<Account>(std::make_from_tuple<AccountServices>(needed))};
}
