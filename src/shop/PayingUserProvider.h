#pragma once

#include "ads/IPayingUserProvider.h"
#include "shop/IPurchaseFlow.h"

class AdsPayingUserProvider final : public IPayingUserProvider {
public:
    explicit AdsPayingUserProvider(std::shared_ptr<InAppPurchase::IUser> user) : user(std::move(user)) {}
    bool IsPayingUser() const override { return user->IsPayingUser(); }

private:
    std::shared_ptr<InAppPurchase::IUser> user;
};
