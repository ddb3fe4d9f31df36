#pragma once

#include <memory>

#include "accounts/AppleSignin.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"

struct AppleSigninSystem {
    std::shared_ptr<IAppleSignin> appleSignin;
    std::shared_ptr<IAppleEvents> appleEvents;
};
struct AppleSigninSystemBuilder final : SystemBuilder<AppleSigninSystem, IApplicationLifeCycleEvents> {
    AppleSigninSystem Build();
};
