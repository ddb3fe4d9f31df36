#pragma once

#include "accounts/AppleSignin.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/ExternalAccounts.h"

// Offers the Apple ID to the player as an account of type "apple", where the device supports it.
struct AppleSynchronizationSystem {};
struct AppleSynchronizationSystemBuilder final
    : SystemBuilder<AppleSynchronizationSystem, IExternalAccountRegistry, IAppleSignin, IAppleEvents> {
    AppleSynchronizationSystem Build();
};
