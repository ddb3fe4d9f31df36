#pragma once

#include "boot/SystemBuilder.h"
#include "cloud/client/Authentication.h"
#include "cloud/sync/IAccount.h"

// In place of AccountSystemBuilder until players can sign in: nobody is.
struct OfflineAccountSystem {
    std::shared_ptr<IAccount> account;
};
class OfflineAccountSystemBuilder final
    : public SystemBuilder<OfflineAccountSystem, IDeviceCache, IAuthenticationProviderRepository> {
public:
    using SystemBuilder::SystemBuilder;
    OfflineAccountSystem Build() override;
};
