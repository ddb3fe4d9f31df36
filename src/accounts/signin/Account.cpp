#include <algorithm>

#include "accounts/AccountSystemBuilder.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "engine/app/Time.h"
#include "platform/L.h"
#include "runtime/Fiber.h"
#include "runtime/FiberHelper.h"

namespace {

struct DeleteAccountSucceedEvent {
    std::string accountType;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"deleteAccountSucceed"})
            .Parameter("AccountType", &DeleteAccountSucceedEvent::accountType);
    }
};
struct DeleteAccountFailedEvent {
    std::string failReason, accountType;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"deleteAccountFailed"})
            .Parameter("FailReason", &DeleteAccountFailedEvent::failReason)
            .Parameter("AccountType", &DeleteAccountFailedEvent::accountType);
    }
};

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
    std::shared_ptr<ISpinnerViewController> spinners;
    std::shared_ptr<IBasicDialogViewController> dialogs;
    std::shared_ptr<IAnalytics> analytics;
};

class Account final : public IAccount, public std::enable_shared_from_this<Account> {
public:
    explicit Account(AccountServices given) : its(std::move(given)) {
        subscriptions.push_back(its.userEvents->userChanged.Subscribe([this](const std::optional<CloudUser>& user) {
            // The next player gets nothing of the one before, also when a run of the synchronizer finds that the
            // session has ended.
            its.friendsDownloader->ResetData();
            const bool wasAnybodyHere = std::exchange(isAnybodyHere, user.has_value());
            if (user && !wasAnybodyHere)
                its.profile->ClearCachedCloudProfile();  // he may keep what he was called before he signed in
            else
                its.profile->ClearCache();
            userChanged.Raise(user);
        }));
        subscriptions.push_back(its.userEvents->userUpdated.Subscribe(
            [this](const std::optional<CloudUser>& user) { userUpdated.Raise(user); }));
        subscriptions.push_back(its.profile->profileSynchronized.Subscribe([this] { profileSynced.Raise(); }));
        subscriptions.push_back(
            its.friendsEvents->friendsAndSettingsSynchronized.Subscribe([this] { friendsAndSettingsSynced.Raise(); }));
        subscriptions.push_back(its.externalAccounts->accountLoggedOut.Subscribe([this](const std::string& type) {
            Log::Info("Account: Account of type {} was logged out, logging out from device.", type);
            its.profile->ClearCache();  // the rest is cleared once the backend has answered
            BeginFarewell({});
        }));
        subscriptions.push_back(its.userEvents->userExpired.Subscribe([this](const std::optional<CloudUser>& user) {
            hasLoginExpired = true;
            if (!isLoggingIn && expiredLogin->IsTerminated()) expiredLogin->Start(LogInAgain(user));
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
        if (IsUserLoggedIn() || isLoggingIn) {
            Log::Error("Account: Trying to log in when user already is logged in!");
            co_return;
        }
        isLoggingIn = true;
        const Handle<UIView> spinner = its.spinners->ShowSpinnerView(L::Get("Logging in"));
        co_yield OnExit{[this, spinner] {
            isLoggingIn = false;
            its.spinners->CloseSpinnerView(spinner);
        }};
        co_yield its.deviceRegistrator->CreateOrUpdateDevice();
        // The last sign-in may have ended here because the backend didn't answer, and now the player may want another
        // account.
        if (its.externalAccounts->IsSessionValid() && !IsLoggedInToPlatform(platform))
            co_yield its.externalAccounts->PerformLogout(onlyHere, {});
        if (!its.externalAccounts->GetUser()) {
            EnumeratorResult<SignInOutcome> signedIn;
            co_yield its.externalAccounts->PerformLogin(platform, signedIn);
            if (signedIn.value != SignInOutcome::Succeeded) {
                outcome.value = signedIn.value;
                co_return;
            }
        }
        // The sign-out of the player before may still be under way, and would sign out the new one, too.
        while (!farewell->IsTerminated()) co_yield NextFrame{};
        hasLoginExpired = false;
        EnumeratorResult<bool> isRegistered;
        co_yield its.userRegistrator->CreateOrUpdateUser(isRegistered);
        if (!isRegistered.value) {
            Log::Warning("Account: the backend doesn't register the user of {}", platform);
            // Without this, the next try would fail in the same way.
            if (hasLoginExpired) co_yield its.externalAccounts->PerformLogout(onlyHere, {});
            co_return;
        }
        outcome.value = SignInOutcome::Succeeded;
        its.profile->ClearCachedCloudProfile();  // the player may have changed it on another device
        co_yield its.friendsDownloader->UpdateFriendDataNow();
        loggedIn.Raise();
    }

    Routine DoLogout(EnumeratorResult<SignInOutcome> outcome, LogoutOptions options) override {
        const Handle<UIView> spinner = its.spinners->ShowSpinnerView(L::Get("Logging out"));
        co_yield OnExit{[this, spinner] { its.spinners->CloseSpinnerView(spinner); }};
        co_yield SignOut(options, outcome);
        if (outcome.value != SignInOutcome::Succeeded) co_return;
        co_yield Leave(options);
        loggedOut.Raise();
    }

    Routine DeleteUser(EnumeratorResult<DeleteUserResponse> result) override {
        result.value = {};
        if (!HasValidCloudUser()) co_return;
        const Handle<UIView> spinner = its.spinners->ShowSpinnerView(L::Get("Deleting Account"));
        co_yield OnExit{[this, spinner] { its.spinners->CloseSpinnerView(spinner); }};
        const CloudUser user = *GetCloudUser();
        its.deletion->Prepare(user);
        EnumeratorResult<SignInOutcome> signedOut;
        co_yield SignOut({.silentLogout = true}, signedOut);
        EnumeratorResult<DeleteUserResult> deleted;
        deleted.value.error = "Logout failed";
        result.value.logoutSucceeded = signedOut.value == SignInOutcome::Succeeded;
        if (result.value.logoutSucceeded) {
            if (HasValidCloudUser()) co_yield its.userState->ClearUser({});
            co_yield its.deletion->DeleteUser(deleted);
        } else {
            its.deletion->GiveUp();
        }
        result.value.deleteUserSucceeded = deleted.value.succeed;
        result.value.error = deleted.value.error;
        if (deleted.value.succeed)
            its.analytics->LogEvent(DeleteAccountSucceedEvent{user.accountType});
        else
            its.analytics->LogEvent(DeleteAccountFailedEvent{deleted.value.error, user.accountType});
        if (result.value.logoutSucceeded) loggedOut.Raise();
    }

    Routine Clear() override {
        its.deviceState->ResetDevice();
        its.profile->ClearCache();
        co_yield its.userState->ClearUser({});
    }

    // Signs the player out. Several callers may notice that his session has ended: they share one farewell, and all
    // wait for its end.
    Routine Leave(LogoutOptions options) {
        BeginFarewell(options);
        while (!farewell->IsTerminated()) co_yield NextFrame{};
    }

private:
    static constexpr double secondsToFinish = 5;
    static constexpr LogoutOptions onlyHere{.silentLogout = true, .logoutEverywhere = false};

    Routine SignOut(LogoutOptions options, EnumeratorResult<SignInOutcome> outcome) {
        outcome.value = SignInOutcome::Failed;
        if (!its.externalAccounts->IsSessionValid() && !HasValidCloudUser()) co_return;
        co_yield its.externalAccounts->PerformLogout(options, outcome);
        if (outcome.value != SignInOutcome::Succeeded && its.externalAccounts->IsSessionValid()) co_return;
        outcome.value = SignInOutcome::Succeeded;  // without a session the player is signed out, whoever has ended it
        while (!farewell->IsTerminated()) co_yield NextFrame{};
    }

    void BeginFarewell(LogoutOptions options) {
        if (farewell->IsTerminated()) farewell->Start(FinishAndForget(options));
    }

    // Sends what the player has done here to the backend, so that his other devices get it, and then forgets him.
    // Without a connection it stays on this device.
    Routine FinishAndForget(LogoutOptions options) {
        if (!HasValidCloudUser()) co_return;
        co_yield NextFrame{};  // from here on, an error of a hook doesn't stop the sign-out
        co_yield FiberHelper::RunWhile(
            leaving.InvokeAll(), [begin = Time::RealTime()] { return Time::RealTime() - begin < secondsToFinish; });
        if (HasValidCloudUser()) co_yield its.userState->ClearUser(options);
    }

    // The backend has refused the player's external account while he was playing. Signs him out, and asks him to sign
    // in again.
    Routine LogInAgain(std::optional<CloudUser> user) {
        const std::string platform = user ? user->accountType : its.externalAccounts->GetLoggedInAccountType();
        EnumeratorResult<SignInOutcome> signedOut;
        co_yield its.externalAccounts->PerformLogout(onlyHere, signedOut);
        if (signedOut.value != SignInOutcome::Succeeded) co_return;
        co_yield its.dialogs->TellUnasked(
            L::Get("Login Has Expired"),
            L::Get("Login has expired and you need to log in again. Sorry for the inconvenience."), L::Get("Login"));
        co_yield DoLogin(platform, {});
        if (!its.externalAccounts->IsSessionValid()) BeginFarewell(onlyHere);  // he doesn't sign in again
    }

    AccountServices its;
    std::vector<Subscription> subscriptions;
    std::shared_ptr<Fiber> farewell = std::make_shared<Fiber>(), expiredLogin = std::make_shared<Fiber>();
    bool isAnybodyHere = its.users->HasValidUser();
    bool isLoggingIn = false, hasLoginExpired = false;
};

}  // namespace

AccountSystem AccountSystemBuilder::Build() {
    const auto account = std::make_shared<Account>(std::make_from_tuple<AccountServices>(needed));
    std::get<std::shared_ptr<IUserState>>(needed)->sessionEnded.Register([weak = std::weak_ptr(account)] {
        const auto present = weak.lock();
        return present ? present->Leave({}) : Routine();
    });
    return {account};
}
template BuilderInfo BuilderOf<AccountSystemBuilder>();
