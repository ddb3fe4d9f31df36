#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/client/CloudRequest.h"

// Lets requests of one mode be signed.
class IAuthenticationProvider {
public:
    virtual ~IAuthenticationProvider() = default;
    virtual AuthenticationMode GetAuthorizationMode() const = 0;
    virtual bool IsAvailable() const = 0;
    virtual std::string GetSecretPart() const = 0;  // of the key
    // Called when the backend doesn't know any more who signs: he has to be registered again.
    virtual void WasRefused() const {}
};

class IAuthenticationProviderRepository {
public:
    virtual ~IAuthenticationProviderRepository() = default;
    // Both throw: when the mode has a provider already, and when it has none.
    virtual void Register(std::shared_ptr<IAuthenticationProvider> provider) = 0;
    virtual const IAuthenticationProvider& GetAuthenticationProvider(AuthenticationMode mode) const = 0;

    // Whether a request of this mode can be sent now.
    bool CanAuthenticate(AuthenticationMode mode) const {
        return mode == AuthenticationMode::None || GetAuthenticationProvider(mode).IsAvailable();
    }
};

class AuthenticationProviderRepository final : public IAuthenticationProviderRepository {
public:
    void Register(std::shared_ptr<IAuthenticationProvider> provider) override;
    const IAuthenticationProvider& GetAuthenticationProvider(AuthenticationMode mode) const override;

private:
    std::vector<std::shared_ptr<IAuthenticationProvider>> providers;
};
