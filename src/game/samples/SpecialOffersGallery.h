#pragma once

#include "liveops/offers/special/SpecialOffer.h"
#include "ui/UIView.h"

// Special offers of both looks, one after the other: `./play --show Gallery/SpecialOffers`. Whoever plays with the peer
// gets them too, when Gallery/SpecialOffers.json lies in its folder as the schedule.
class SpecialOffersGallery final : public UIView {
public:
    static void Describe(Description<SpecialOffersGallery>& type);

protected:
    void ViewDidAppear() override;

private:
    void NextOnButton() { ShowNext(SpecialOfferTemplate::PricePositionOnBuyButton); }
    void NextBeside() { ShowNext(SpecialOfferTemplate::PricePositionToTheRight); }
    void ShowNext(SpecialOfferTemplate wanted);

    std::shared_ptr<IFeatureManager> features;
    std::vector<SpecialOffer> offers;
};
