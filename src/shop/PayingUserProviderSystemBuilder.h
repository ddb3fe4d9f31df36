#pragma once

#include <memory>

#include "ads/IPayingUserProvider.h"
#include "boot/SystemBuilder.h"
#include "shop/IPurchaseFlow.h"
#include "shop/PayingUserProvider.h"

struct PayingUserProviderSystem {
    std::shared_ptr<IPayingUserProvider> payingUserProvider;
};
class PayingUserProviderSystemBuilder final : public SystemBuilder<PayingUserProviderSystem, InAppPurchase::IUser> {
public:
    using SystemBuilder::SystemBuilder;
    PayingUserProviderSystem Build() override;
};
