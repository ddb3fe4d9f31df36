// The accounts that a player can sign in with: those of a social network, or of the platform. Each kind is one
// IExternalAccount, which its module registers; everybody else asks the repository, who answers for the one that he is
// signed in with.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Event.h"
#include "runtime/Routine.h"

struct LogoutOptions {
    bool silentLogout = false;     // without any message from the account that the player signed in with
    bool logoutEverywhere = true;  // not only from this device
};

struct ExternalUser {
    std::string displayName, firstName;
    std::string id;  // in his account
    std::string email;
    std::string accessToken;  // none for friends
    std::string accountType;  // "facebook" or "apple"
};

// How a sign-in or a sign-out ended. Cancelling is no failure.
enum class SignInOutcome { Failed, Cancelled, Succeeded };

class IExternalAccount {
public:
    virtual ~IExternalAccount() = default;

    virtual std::string AccountType() const = 0;
    virtual bool IsAccountSupportedOnPlatform() const = 0;
    virtual bool IsInitialized() const = 0;
    virtual bool IsSessionValid() const = 0;
    virtual std::optional<ExternalUser> GetUser() const = 0;
    virtual std::vector<ExternalUser> GetFriendsUsers() const = 0;  // only those who play the game

    virtual Routine DoLogin(EnumeratorResult<SignInOutcome> outcome) = 0;
    virtual Routine DoLogout(LogoutOptions options, EnumeratorResult<SignInOutcome> outcome) = 0;

    Event<> accountLoggedOut;  // outside of the game
};

class IExternalAccountRegistry {
public:
    virtual ~IExternalAccountRegistry() = default;
    virtual void RegisterExternalAccount(std::shared_ptr<IExternalAccount> account) = 0;
};

class IExternalAccountRepository {
public:
    virtual ~IExternalAccountRepository() = default;

    virtual bool IsSessionValid() const = 0;
    virtual std::optional<ExternalUser> GetUser() const = 0;
    virtual std::vector<ExternalUser> GetFriendsUsers() const = 0;
    virtual std::string GetLoggedInAccountType() const = 0;  // empty: none
    virtual const std::vector<std::shared_ptr<IExternalAccount>>& GetRegisteredAccountTypes() const = 0;
    virtual bool AreAllInitialized() const = 0;

    virtual Routine PerformLogin(std::string accountType, EnumeratorResult<SignInOutcome> outcome) = 0;
    virtual Routine PerformLogout(LogoutOptions options, EnumeratorResult<SignInOutcome> outcome) = 0;

    Event<const std::string&> accountLoggedOut;  // outside of the game; the type of the account
};
