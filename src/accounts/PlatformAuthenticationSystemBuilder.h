#pragma once

#include <memory>

#include "accounts/Authentication.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"

struct PlatformAuthenticationSystem {
    std::shared_ptr<IAuthenticationControllerFactory> authenticationControllerFactory;
};
struct PlatformAuthenticationSystemBuilder final : SystemBuilder<PlatformAuthenticationSystem, IAccount> {
    PlatformAuthenticationSystem Build();
};
