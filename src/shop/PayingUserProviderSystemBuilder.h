#pragma once

#include <memory>

#include "ads/IPayingUserProvider.h"
#include "boot/SystemBuilder.h"
#include "shop/IPurchaseFlow.h"
#include "shop/PayingUserProvider.h"

struct PayingUserProviderSystem {
    std::shared_ptr<IPayingUserProvider> payingUserProvider;
};
struct PayingUserProviderSystemBuilder final : SystemBuilder<PayingUserProviderSystem, InAppPurchase::IUser> {
    PayingUserProviderSystem Build();
};
