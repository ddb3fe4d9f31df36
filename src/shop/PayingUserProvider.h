#pragma once

#include "ads/AdsSystemBuilder.h"
#include "shop/IPurchaseFlow.h"

class AdsPayingUserProvider final : public IPayingUserProvider {
public:
    explicit AdsPayingUserProvider(std::shared_ptr<InAppPurchase::IUser> user) : user(std::move(user)) {}
    bool IsPayingUser() const override { return user->IsPayingUser(); }

private:
    std::shared_ptr<InAppPurchase::IUser> user;
};

struct PayingUserProviderSystem {
    std::shared_ptr<IPayingUserProvider> payingUserProvider;
};
class PayingUserProviderSystemBuilder final : public SystemBuilder<PayingUserProviderSystem, InAppPurchase::IUser> {
public:
    using SystemBuilder::SystemBuilder;
    PayingUserProviderSystem Build() override { return {std::make_shared<AdsPayingUserProvider>(std::get<0>(needed))}; }
};
