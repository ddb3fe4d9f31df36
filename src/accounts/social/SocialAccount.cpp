#include "accounts/SocialAccount.h"

#include "accounts/FacebookSynchronizationSystemBuilder.h"
#include "accounts/social/AskNetwork.h"
#include "accounts/social/SocialProfile.h"
#include "base/Log.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "platform/L.h"
#include "runtime/EngineAccess.h"
#include "runtime/Fiber.h"

namespace {

using SignInAnswer = ISocialNetwork::SignInAnswer;

class SocialAccount final : public IExternalAccount,
                            public IFacebookSynchronizerEvents,
                            public IFriendsUpdater,
                            public std::enable_shared_from_this<SocialAccount> {
public:
    SocialAccount(std::shared_ptr<ISocialGraph> given, std::shared_ptr<ISocialNetwork> network,
                  std::shared_ptr<SocialProfile> profile, std::shared_ptr<ISpinnerViewController> spinners,
                  std::shared_ptr<IBasicDialogViewController> dialogs, std::string gameName)
        : graph(std::move(given)),
          network(std::move(network)),
          profile(std::move(profile)),
          spinners(std::move(spinners)),
          dialogs(std::move(dialogs)),
          gameName(std::move(gameName)) {
        subscriptions.push_back(graph->OnLogout.Subscribe([this] {
            SignOut();
            accountLoggedOut.Raise();
        }));
        // The permissions aren't asked for again while a request for them is under way, since its own answer may raise
        // this event.
        subscriptions.push_back(graph->OnUpdateCachedPermissions.Subscribe([this] {
            if (permissionUpdate->IsTerminated()) permissionUpdate->Start(this->profile->UpdatePermissions());
        }));
    }

    std::string AccountType() const override { return "facebook"; }
    bool IsAccountSupportedOnPlatform() const override { return network->IsAvailable(); }
    bool IsInitialized() const override { return true; }
    bool IsSessionValid() const override { return graph->IsSessionValid(); }
    std::optional<ExternalUser> GetUser() const override {
        if (!profile->HasValidFacebookUser()) return {};
        ExternalUser user = ToExternal(profile->GetFacebookUser());
        user.accessToken = network->AccessToken();
        return user;
    }
    std::vector<ExternalUser> GetFriendsUsers() const override {
        std::vector<ExternalUser> friends;
        for (const FacebookUser& user : profile->GetFriendsFacebookUsers()) friends.push_back(ToExternal(user));
        return friends;
    }

    Routine DoLogin(EnumeratorResult<SignInOutcome> outcome) override {
        outcome.value = SignInOutcome::Failed;
        EnumeratorResult<SignInAnswer> answer;
        co_yield AskNetwork(network, signInPermissions, answer);
        if (answer.value.isCancelled) {
            outcome.value = SignInOutcome::Cancelled;
            co_return;
        }
        EnumeratorResult<bool> isKnown;
        if (answer.value.error.empty()) co_yield profile->UpdateAll(isKnown);
        if (isKnown.value) {
            outcome.value = SignInOutcome::Succeeded;
            LoggedIn.Raise();
            co_return;
        }
        if (answer.value.error.empty()) {  // a player of whom nothing is known doesn't stay signed in
            co_yield graph->DeletePermissions({});
            SignOut();
            co_yield ShowLoginError("the network doesn't tell who he is", false);
        } else {
            co_yield ShowLoginError(answer.value.error, true);
        }
    }

    Routine DoLogout(LogoutOptions options, EnumeratorResult<SignInOutcome> outcome) override {
        if (!options.silentLogout) {
            EnumeratorResult<std::any> choice;
            co_yield ShowDialog(L::Get("Logging out"),
                                L::Get("Are you sure you want to log out? You will lose unaccepted items from your "
                                       "friends."),
                                L::Get("Yes"), L::Get("No"), choice);
            const int* button = std::any_cast<int>(&choice.value);
            if (!button || *button != 0) {
                outcome.value = SignInOutcome::Cancelled;
                co_return;
            }
        }
        EnumeratorResult<SocialAnswer> revoked;
        if (options.logoutEverywhere) co_yield graph->DeletePermissions(revoked);
        // When the network refuses, the player's session may have ended there. In that case he is signed out already.
        if (!revoked.value.DidCompleteWithoutError() && IsSessionValid()) {
            outcome.value = SignInOutcome::Failed;
            Log::Warning("Account: the social network doesn't end the session: {}", revoked.value.error);
            if (!options.silentLogout)
                co_yield ShowDialog(L::Get("Sorry"), L::Get("There was an error logging out. Please try again later."),
                                    L::Get("OK"), {}, {});
            co_return;
        }
        SignOut();
        outcome.value = SignInOutcome::Succeeded;
        LoggedOut.Raise();
    }

    Routine UpdateFriends(EnumeratorResult<SocialAnswer> answer) override {
        co_yield profile->UpdatePermissions();
        if (!IsSessionValid()) {  // here the player is only asked for a permission, not to sign in
            answer.value.error = "Not logged in";
            co_return;
        }
        if (!profile->HasFriendListPermissions()) {
            EnumeratorResult<SignInAnswer> asked;
            co_yield AskForFriendsPermission(asked);
            answer.value = {asked.value.error, asked.value.isCancelled};
            if (answer.value.isCancelled) co_return;
            co_yield profile->UpdatePermissions();
            if (!profile->HasFriendListPermissions() && answer.value.error.empty())
                answer.value.error = "Could not update friends. User prevented access to friendlist.";
            if (!answer.value.error.empty()) {
                co_yield ShowLoginError(answer.value.error, true);
                co_return;
            }
        }
        co_yield profile->UpdateFriends();
    }

private:
    ExternalUser ToExternal(const FacebookUser& user) const {
        return {.displayName = user.Name,
                .firstName = user.FirstName,
                .id = user.Id,
                .email = user.Email,
                .accountType = AccountType()};
    }

    void SignOut() {
        network->SignOut();
        profile->Clear();
    }

    Routine AskForFriendsPermission(EnumeratorResult<SignInAnswer> answer) {
        const Handle<UIView> spinner = spinners->ShowSpinnerView(L::Get("Requesting FriendList Permissions"));
        co_yield OnExit{[this, spinner] { spinners->CloseSpinnerView(spinner); }};
        co_yield AskNetwork(network, {"user_friends"}, answer);
    }

    // Tells the player what went wrong, and what he can do about it when the network has refused.
    Routine ShowLoginError(std::string error, bool isRefused) {
        Log::Warning("Account: signing in to the social network failed: {}", error);
        const std::string message =
            !InternetConnectionStatus().IsConnected() || error.contains("ERR_INTERNET_DISCONNECTED")
                ? L::Get("You need to be connected to the internet to use this feature")
            : isRefused ? Text::Fill(L::Get("Please make sure you have authorized {0} in your {1} settings."),
                                     {gameName, network->Name()})
                        : L::Get("It was not possible to complete the request at this time, please try again later");
        return ShowDialog(L::Get("Login failed"), message, L::Get("OK"), {}, {});
    }

    Routine ShowDialog(std::string title, std::string message, std::string button0, std::string button1,
                       EnumeratorResult<std::any> choice) {
        const Handle<UIView> dialog = dialogs->ShowBasicDialogView(title, message, button0, button1);
        co_yield OnExit{[this, dialog] { dialogs->CloseBasicDialogView(dialog); }};
        co_yield dialogs->WaitForClosingResult(dialog, choice);
    }

    std::shared_ptr<ISocialGraph> graph;
    std::shared_ptr<ISocialNetwork> network;
    std::shared_ptr<SocialProfile> profile;
    std::shared_ptr<ISpinnerViewController> spinners;
    std::shared_ptr<IBasicDialogViewController> dialogs;
    const std::string gameName;
    std::vector<Subscription> subscriptions;
    std::shared_ptr<Fiber> permissionUpdate = std::make_shared<Fiber>();
};

// Friends and permissions may have changed outside of the game.
class ProfileSynchronizer final : public CloudSynchronizable<void> {
public:
    explicit ProfileSynchronizer(std::shared_ptr<SocialProfile> profile) : profile(std::move(profile)) {}
    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::User; }
    SynchronizationFrequency GetSynchronizationFrequency() const override { return SynchronizationFrequency::Resume; }
    Routine Synchronize() override { return profile->UpdateAll({}); }

private:
    std::shared_ptr<SocialProfile> profile;
};

// Tells the network how far its players come. It may recognize their devices by that only when they allow it.
class MilestonesListener final : public IExternalAnalyticsListener {
public:
    MilestonesListener(std::shared_ptr<ISocialNetwork> given, ITrackingStatus& tracking) : network(std::move(given)) {
        const auto obey = [network = network](TrackingAuthorizationStatus status) {
            network->SetTrackingAllowed(status == TrackingAuthorizationStatus::Authorized);
        };
        obey(tracking.GetTrackingAuthorizationStatus());
        answered = tracking.onStatusChanged.Subscribe(obey);
    }

    void Track(std::string_view eventName, AnyReference value) override {
        if (const auto* type = value.As<std::string>(); eventName == "user_registered" && type && *type == "facebook")
            network->LogEvent("fb_mobile_complete_registration", JsonTable{{"fb_registration_method", "Facebook"}});
        if (const int* level = value.As<int>(); eventName == "level_completed" && level)
            network->LogEvent("fb_mobile_level_achieved", JsonTable{{"fb_level", *level}});
        if (eventName == "gate_1_unlocked") network->LogEvent("fb_gate_1_passed", {});
    }

private:
    std::shared_ptr<ISocialNetwork> network;
    Subscription answered;
};

}  // namespace

FacebookSynchronizationSystem FacebookSynchronizationSystemBuilder::Build() {
    const auto& [graph, network, spinners, dialogs, accounts, synchronizer, constants, externalAnalytics, tracking] =
        needed;
    externalAnalytics->RegisterListener(std::make_shared<MilestonesListener>(network, *tracking));
    const auto profile = std::make_shared<SocialProfile>(graph);
    synchronizer->RegisterCloudSynchronizable(std::make_shared<ProfileSynchronizer>(profile));
    const auto account = std::make_shared<SocialAccount>(graph, network, profile, spinners, dialogs,
                                                         constants->GetConstantValue("FACEBOOK_APP_DISPLAY_NAME"));
    accounts->RegisterExternalAccount(account);
    return {profile, account, account};
}
template BuilderInfo BuilderOf<FacebookSynchronizationSystemBuilder>();
