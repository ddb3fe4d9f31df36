#pragma once

#include "accounts/AppleSignin.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/ExternalAccounts.h"

// Offers the Apple ID to the player as an account of type "apple", where the device supports it.
struct AppleSynchronizationSystem {};
class AppleSynchronizationSystemBuilder final
    : public SystemBuilder<AppleSynchronizationSystem, IExternalAccountRegistry, IAppleSignin, IAppleEvents> {
public:
    using SystemBuilder::SystemBuilder;
    AppleSynchronizationSystem Build() override;
};
