// How players sign in and out: what they are told and asked, in which order. The signing in itself is IAccount's.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/IAccount.h"

enum class AuthenticationType : int { Login = 0, Logout = 1 };

struct AuthenticationResult {
    AuthenticationType Type = AuthenticationType::Login;
    bool Succeeded = false;
    std::string ExternalAccountType;  // empty when the player has changed his mind
};

// One conversation with the player. It ends when its last view has closed, by him or by a change of screen.
class IAuthenticationController {
public:
    virtual ~IAuthenticationController() = default;
    // Signs out who is signed in, and signs in who isn't.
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
std::string NameOfAccount(const std::string& accountType);  // as players read it

// Opens the conversation. For views, which find it where all services are. Who has signed in has the game of his
// account when it ends.
Routine Run(EnumeratorResult<AuthenticationResult> result);

// For who begins on this device, and may have played elsewhere.
bool IsOfferedToNewPlayer();

}  // namespace Authentication
