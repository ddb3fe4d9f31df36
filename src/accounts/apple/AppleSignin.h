#pragma once

#include "accounts/AppleSignin.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "cloud/sync/ExternalAccounts.h"
#include "runtime/Fiber.h"
#include "runtime/LocalStorage.h"

// Remembers who is signed in, and asks on each return to the game whether his permission is still valid.
class AppleSignin final : public IAppleSignin, public IAppleEvents {
public:
    AppleSignin(std::shared_ptr<IAppleDevice> device, IApplicationLifeCycleEvents& lifeCycle);
    ~AppleSignin() override;

    bool IsPlatformSupported() const override { return device->IsSupported(); }
    const std::optional<AppleUser>& GetAppleUser() const override { return state.user; }
    bool HasValidCredentials() const override { return state.hasValidCredentials; }
    Routine Login(EnumeratorResult<LoginResult> result) override;
    void Logout() override;

private:
    struct State {
        std::optional<AppleUser> user;
        bool hasValidCredentials = false;

        static void Describe(auto& type) {
            type.Json("appleUser", &State::user).Json("hasValidCredentials", &State::hasValidCredentials);
        }
    };

    void FollowRevocation();
    Routine UpdateCredentials(std::string userId);
    void Save();

    std::shared_ptr<IAppleDevice> device;
    LocalStorageJSONObject<State> storage{"AppleSynchronization", "Persistence"};
    State state = storage.Load();
    std::shared_ptr<Fiber> update = std::make_shared<Fiber>();
    Subscription returned;
};

class AppleAccount final : public IExternalAccount {
public:
    AppleAccount(std::shared_ptr<IAppleSignin> signin, IAppleEvents& events);

    std::string AccountType() const override { return "apple"; }
    bool IsAccountSupportedOnPlatform() const override { return signin->IsPlatformSupported(); }
    bool IsInitialized() const override { return true; }
    bool IsSessionValid() const override { return signin->HasValidCredentials(); }
    std::optional<ExternalUser> GetUser() const override;
    std::vector<ExternalUser> GetFriendsUsers() const override { return {}; }  // it has no friends

    Routine DoLogin(EnumeratorResult<SignInOutcome> outcome) override;
    Routine DoLogout(LogoutOptions options, EnumeratorResult<SignInOutcome> outcome) override;

private:
    std::shared_ptr<IAppleSignin> signin;
    Subscription loggedOut;
};
