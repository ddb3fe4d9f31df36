#pragma once

#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/ExternalAccounts.h"

// In place of the social network, which can't be reached from here: whoever the constant SOCIAL_ACCOUNT names can sign
// in, without being asked for anything. Only a backend on this computer believes him.
struct OfflineNetworkSystem {
    std::shared_ptr<IExternalAccount> account;
};
class OfflineNetworkSystemBuilder final
    : public SystemBuilder<OfflineNetworkSystem, IExternalAccountRegistry, IConstantsProvider> {
public:
    using SystemBuilder::SystemBuilder;
    OfflineNetworkSystem Build() override;
};
