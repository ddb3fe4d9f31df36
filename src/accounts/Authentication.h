// The dialogs in which players sign in and out. The signing in itself is IAccount's.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/IAccount.h"

enum class AuthenticationType : int { Login = 0, Logout = 1 };

struct AuthenticationResult {
    AuthenticationType Type = AuthenticationType::Login;
    bool Succeeded = false;
    std::string ExternalAccountType;  // empty when the player has cancelled
};

// One series of dialogs. It ends when the last one has closed, by the player or by a change of screen.
class IAuthenticationController {
public:
    virtual ~IAuthenticationController() = default;
    // Signs the player out when he is signed in, and in otherwise.
    virtual Routine AuthenticateBasedOnLoginState(EnumeratorResult<AuthenticationResult> result) = 0;
    virtual Routine Logout(EnumeratorResult<AuthenticationResult> result) = 0;
};

class IAuthenticationControllerFactory {
public:
    virtual ~IAuthenticationControllerFactory() = default;
    virtual std::shared_ptr<IAuthenticationController> CreateAuthenticationController() = 0;
};

namespace Authentication {

// The kinds of accounts that players can sign in with here. Where there are none, no button leads to any.
std::vector<std::string> SupportedAccountTypes(const IAccount& account);
inline bool IsOffered(const IAccount& account) { return !SupportedAccountTypes(account).empty(); }
std::string CurrentAccountType(const IAccount& account);    // empty: nobody is signed in
std::string NameOfAccount(const std::string& accountType);  // for players to read

// Opens the dialogs, with the services that are registered. A player who has signed in has the game of his account when
// this ends.
Routine Run(EnumeratorResult<AuthenticationResult> result);

// Whether to offer signing in to a new player, who may have played on another device.
bool IsOfferedToNewPlayer();

}  // namespace Authentication
