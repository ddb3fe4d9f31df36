#pragma once

#include "lobby/offers/ContinueOffer.h"

// Offers an umbrella when Death was set free. It lets the player go on.
class DeathTriggeredViewController final : public ContinueOffer {
public:
    explicit DeathTriggeredViewController(LevelOfferServices services) : ContinueOffer(std::move(services)) {}
    Routine ShowView();

protected:
    void Purchase() override { SpendCoins(ShopItemIdentifier::ContinueAfterDeathWithBooster); }
};

class DeathTriggeredFlow final : public ContinueFlow {
public:
    using ContinueFlow::ContinueFlow;
    Routine Offer() override;

private:
    Routine ResolveContinue();
};
