#pragma once

#include "accounts/SocialNetwork.h"
#include "inventory/IInventoryManager.h"

// Tells the social network what the player spends coins on.
class CoinSpendReporter final {
public:
    CoinSpendReporter(std::shared_ptr<IInventoryManager> inventory, std::shared_ptr<ISocialNetwork> network);

private:
    Subscription spent;
};
