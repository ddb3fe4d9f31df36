#include "accounts/apple/AppleSignin.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/scene/Scene.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

using State = IAppleDevice::CredentialState;

struct AppleDevice final : IAppleDevice {
    SignInAnswer next;
    std::optional<State> credentials = State::Authorized;
    std::function<void(std::string)> revoked;
    int checks = 0;

    bool IsSupported() const override { return true; }
    void SignIn(std::function<void(SignInAnswer)> answered) override {
        EXPECT_FALSE(revoked) << "nobody hears of it during a sign-in";
        answered(next);
    }
    void GetCredentialState(std::string, std::function<void(std::optional<State>, std::string)> answered) override {
        ++checks;
        answered(credentials, credentials ? "" : "no connection");
    }
    void SetRevocationCallback(std::function<void(std::string)> callback) override { revoked = std::move(callback); }
    std::string Seal(std::string text) const override { return {text.rbegin(), text.rend()}; }
    std::string Unseal(std::string text) const override { return text == "plain" ? text : Seal(text); }
};

struct AppleSigninTest : testing::Test {
    AppleSigninTest() { Restart(); }
    void Restart() {
        account.reset();
        signin.reset();
        signin = std::make_shared<AppleSignin>(device, lifeCycle);
        account = std::make_shared<AppleAccount>(signin, *signin);
    }
    SignInOutcome SignIn(IAppleDevice::SignInAnswer answer) {
        device->next = std::move(answer);
        const EnumeratorResult<SignInOutcome> outcome;
        const auto fiber = Fiber::Run(account->DoLogin(outcome));
        for (int i = 0; i < 9 && !fiber->IsTerminated(); ++i) scene.Frame(0.1f);
        return outcome;
    }
    void Return() {
        resumed.Raise();
        for (int i = 0; i < 3; ++i) scene.Frame(0.1f);
    }

    Scene scene;
    Event<> resumed;
    ApplicationLifeCycleEvents lifeCycle{resumed};
    std::shared_ptr<AppleDevice> device = std::make_shared<AppleDevice>();
    std::shared_ptr<AppleSignin> signin;
    std::shared_ptr<AppleAccount> account;
};

}  // namespace

TEST_F(AppleSigninTest, KeepsWhoIsSignedInAndSealsHisToken) {
    const Log::Capture log;
    EXPECT_EQ(SignIn({.isCancelled = true}), SignInOutcome::Cancelled);
    EXPECT_EQ(SignIn({.error = "No"}), SignInOutcome::Failed);
    EXPECT_EQ(SignIn({}), SignInOutcome::Failed) << "neither an error nor a user";
    EXPECT_FALSE(account->GetUser());
    EXPECT_EQ(SignIn({.user = AppleUser{.UserId = "7", .IdToken = "secret"}}), SignInOutcome::Succeeded);
    const std::string stored = PlayerPrefsSignedString("AppleSynchronization", "Persistence").Load();
    EXPECT_EQ(stored.find("secret"), std::string::npos) << stored;
    Restart();
    EXPECT_TRUE(account->IsSessionValid());
    EXPECT_EQ(account->GetUser()->accessToken, "secret");
}

TEST_F(AppleSigninTest, AsksOnEachReturnWhetherHeStillMay) {
    const Log::Capture log;
    lifeCycle.BootWasCompleted();
    Return();
    EXPECT_EQ(device->checks, 0) << "nobody is signed in";
    SignIn({.user = AppleUser{.UserId = "7"}});
    for (const auto& [credentials, isValid] : std::initializer_list<std::pair<std::optional<State>, bool>>{
             {State::Revoked, false}, {{}, false}, {State::Authorized, true}, {{}, true}}) {
        device->credentials = credentials;
        Return();
        EXPECT_EQ(account->IsSessionValid(), isValid);
        EXPECT_TRUE(account->GetUser());
    }
    int logouts = 0;
    const Subscription heard = account->accountLoggedOut.Subscribe([&] { ++logouts; });
    device->revoked("by the player");
    EXPECT_EQ(logouts, 1);
    EXPECT_FALSE(account->GetUser() || account->IsSessionValid());
}
