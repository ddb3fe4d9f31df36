#include "cloud/client/RequestAuthentication.h"

#include <algorithm>

#include "base/Errors.h"

void AuthenticationProviderRepository::Register(std::shared_ptr<IAuthenticationProvider> provider) {
    const AuthenticationMode mode = provider->GetAuthorizationMode();
    if (std::ranges::any_of(providers, [&](const auto& other) { return other->GetAuthorizationMode() == mode; }))
        Fail("Authentication provider for {} is already registered!", NameOf(mode));
    providers.push_back(std::move(provider));
}

const IAuthenticationProvider& AuthenticationProviderRepository::GetAuthenticationProvider(
    AuthenticationMode mode) const {
    for (const auto& provider : providers) {
        if (provider->GetAuthorizationMode() == mode) return *provider;
    }
    Fail("No authentication provider for {} is registered!", NameOf(mode));
}
