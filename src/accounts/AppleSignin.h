// Signing in with an Apple ID. It is offered only on Apple's devices.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "base/Event.h"
#include "runtime/Routine.h"

struct AppleUser {
    std::string UserId;
    std::optional<std::string> Email, DisplayName, FirstName;  // as far as the player allows it
    std::string IdToken;

    static void Describe(auto& type) {
        type.Json("userId", &AppleUser::UserId).Json("email", &AppleUser::Email);
        type.Json("displayName", &AppleUser::DisplayName).Json("firstName", &AppleUser::FirstName);
        type.Json("idToken", &AppleUser::IdToken);
    }
};

// The device's part of signing in. Each answer comes once, in a later frame.
class IAppleDevice {
public:
    enum class CredentialState { Revoked, Authorized, NotFound, Transferred };
    struct SignInAnswer {
        std::string error;
        bool isCancelled = false;
        std::optional<AppleUser> user;
    };

    virtual ~IAppleDevice() = default;
    virtual bool IsSupported() const = 0;
    virtual void SignIn(std::function<void(SignInAnswer)> answered) = 0;
    // Without a state, the error tells why.
    virtual void GetCredentialState(
        std::string userId, std::function<void(std::optional<CredentialState>, std::string error)> answered) = 0;
    // Called when the player has taken his permission back; may be empty.
    virtual void SetRevocationCallback(std::function<void(std::string message)> revoked) = 0;
    // Seal encrypts a text with a key that only this device has, and Unseal reads it. Unseal returns a text that was
    // never sealed as it is.
    virtual std::string Seal(std::string text) const = 0;
    virtual std::string Unseal(std::string text) const = 0;
};

class IAppleSignin {
public:
    struct LoginResult {
        std::string error;
        bool isCancelled = false;
        std::optional<AppleUser> appleUser;
    };

    virtual ~IAppleSignin() = default;
    virtual bool IsPlatformSupported() const = 0;
    virtual const std::optional<AppleUser>& GetAppleUser() const = 0;
    virtual bool HasValidCredentials() const = 0;
    virtual Routine Login(EnumeratorResult<LoginResult> result) = 0;
    virtual void Logout() = 0;  // from this device only
};

class IAppleEvents {
public:
    virtual ~IAppleEvents() = default;
    Event<> AccountLoggedOut;  // by the player, outside of the game
};
