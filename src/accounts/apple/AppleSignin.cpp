#include "accounts/apple/AppleSignin.h"

#include "accounts/AppleSigninSystemBuilder.h"
#include "accounts/AppleSynchronizationSystemBuilder.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"

namespace {

class NoAppleDevice final : public IAppleDevice {
public:
    bool IsSupported() const override { return false; }
    void SignIn(std::function<void(SignInAnswer)> answered) override { answered({.error = unsupported}); }
    void GetCredentialState(std::string,
                            std::function<void(std::optional<CredentialState>, std::string)> answered) override {
        answered({}, unsupported);
    }
    void SetRevocationCallback(std::function<void(std::string)>) override {}
    std::string Seal(std::string text) const override { return text; }
    std::string Unseal(std::string text) const override { return text; }

private:
    static constexpr const char* unsupported = "Apple sign-in isn't supported here";
};

}  // namespace

AppleSignin::AppleSignin(std::shared_ptr<IAppleDevice> given, IApplicationLifeCycleEvents& lifeCycle)
    : device(std::move(given)) {
    if (state.user) state.user->IdToken = device->Unseal(std::move(state.user->IdToken));
    FollowRevocation();
    returned = lifeCycle.applicationWillEnterForeground.Subscribe([this] {
        if (state.user) update->Start(UpdateCredentials(state.user->UserId));
    });
}

AppleSignin::~AppleSignin() {
    update->Terminate();
    device->SetRevocationCallback({});
}

Routine AppleSignin::Login(EnumeratorResult<LoginResult> result) {
    // A sign-in replaces the earlier permission, so the device may report that one as revoked meanwhile. We don't
    // listen until the sign-in has ended.
    device->SetRevocationCallback({});
    co_yield OnExit{[this] { FollowRevocation(); }};
    const EnumeratorResult<std::optional<IAppleDevice::SignInAnswer>> answer;
    device->SignIn([answer](IAppleDevice::SignInAnswer given) { answer.value = std::move(given); });
    while (!answer.value) co_yield NextFrame{};

    result.value = {answer.value->error, answer.value->isCancelled, {}};
    if (!result.value.error.empty() || result.value.isCancelled) co_return;
    if (!answer.value->user) {
        result.value.error = "Failed logging in";
        co_return;
    }
    result.value.appleUser = answer.value->user;
    state.user = answer.value->user;
    Save();
    co_yield UpdateCredentials(state.user->UserId);
}

void AppleSignin::Logout() {
    update->Terminate();
    state = {};
    Save();
}

void AppleSignin::FollowRevocation() {
    device->SetRevocationCallback([this](const std::string& message) {
        Log::Warning("AppleLogin: Apple credentials revoked. Running logout. Message: {}", message);
        Logout();
        AccountLoggedOut.Raise();
    });
}

// When the device doesn't answer, the player keeps the state that was known before.
Routine AppleSignin::UpdateCredentials(std::string userId) {
    const EnumeratorResult<bool> isAnswered;
    const EnumeratorResult<std::optional<IAppleDevice::CredentialState>> current;
    device->GetCredentialState(userId,
                               [=](std::optional<IAppleDevice::CredentialState> given, const std::string& error) {
                                   if (!given) Log::Warning("AppleLogin: Credential update failed: {}", error);
                                   current.value = given;
                                   isAnswered.value = true;
                               });
    while (!isAnswered.value) co_yield NextFrame{};
    if (!current.value || !state.user || state.user->UserId != userId) co_return;
    state.hasValidCredentials = current.value == IAppleDevice::CredentialState::Authorized;
    Save();
}

void AppleSignin::Save() {
    State stored = state;
    if (stored.user) stored.user->IdToken = device->Seal(std::move(stored.user->IdToken));
    storage.Save(stored);
}

AppleAccount::AppleAccount(std::shared_ptr<IAppleSignin> given, IAppleEvents& events) : signin(std::move(given)) {
    loggedOut = events.AccountLoggedOut.Subscribe([this] { accountLoggedOut.Raise(); });
}

std::optional<ExternalUser> AppleAccount::GetUser() const {
    const std::optional<AppleUser>& user = signin->GetAppleUser();
    if (!user) return {};
    return ExternalUser{.displayName = user->DisplayName.value_or(""),
                        .firstName = user->FirstName.value_or(""),
                        .id = user->UserId,
                        .email = user->Email.value_or(""),
                        .accessToken = user->IdToken,
                        .accountType = AccountType()};
}

Routine AppleAccount::DoLogin(EnumeratorResult<SignInOutcome> outcome) {
    const EnumeratorResult<IAppleSignin::LoginResult> result;
    co_yield signin->Login(result);
    if (!result.value.error.empty()) Log::Error("AppleSynchronization: Native login failed: {}", result.value.error);
    outcome.value = result.value.appleUser     ? SignInOutcome::Succeeded
                    : result.value.isCancelled ? SignInOutcome::Cancelled
                                               : SignInOutcome::Failed;
}

Routine AppleAccount::DoLogout(LogoutOptions options, EnumeratorResult<SignInOutcome> outcome) {
    if (options.logoutEverywhere)
        Log::Warning(
            "AppleSynchronization: Apple does not support \"Logout Everywhere\", logging out from this device only");
    signin->Logout();
    outcome.value = SignInOutcome::Succeeded;
    co_return;
}

AppleSigninSystem AppleSigninSystemBuilder::Build() {
    const auto& [lifeCycle] = needed;
    const auto signin = std::make_shared<AppleSignin>(std::make_shared<NoAppleDevice>(), *lifeCycle);
    return {signin, signin};
}
template BuilderInfo BuilderOf<AppleSigninSystemBuilder>();

AppleSynchronizationSystem AppleSynchronizationSystemBuilder::Build() {
    const auto& [registry, signin, events] = needed;
    if (signin->IsPlatformSupported())
        registry->RegisterExternalAccount(std::make_shared<AppleAccount>(signin, *events));
    return {};
}
template BuilderInfo BuilderOf<AppleSynchronizationSystemBuilder>();
