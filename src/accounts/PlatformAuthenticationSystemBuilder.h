#pragma once

#include <memory>

#include "accounts/Authentication.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"

struct PlatformAuthenticationSystem {
    std::shared_ptr<IAuthenticationControllerFactory> authenticationControllerFactory;
};
class PlatformAuthenticationSystemBuilder final : public SystemBuilder<PlatformAuthenticationSystem, IAccount> {
public:
    using SystemBuilder::SystemBuilder;
    PlatformAuthenticationSystem Build() override;
};
