#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "lobby/offers/LevelOffers.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// Sells a full cat: (item of the shop, whether it is free). Closes with a Result. The caller lets the cat loose.
class BuyCatPowerView final : public UIView {
public:
    enum class Result : int { SuccessfullyBought = 0, FailedToBuy = 1 };

    static void Describe(Description<BuyCatPowerView>& type);

    // Offers to fill the cat. `wasBought` is true once the player has paid, however the view was closed.
    static Routine Offer(LevelOfferServices services, std::string shopItem, bool isFree,
                         EnumeratorResult<bool> wasBought);

    Event<> BuyButtonClicked;

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void BuyButtonPressed() { BuyButtonClicked.Raise(); }
    void CloseButtonPressed() { Close(static_cast<int>(Result::FailedToBuy)); }

    Handle<UIInstantiator> dialog, buyButton;
    Handle<UILabel> description;
    Handle<SkeletalAnimation> cat;  // its skins are named like the items end
};
