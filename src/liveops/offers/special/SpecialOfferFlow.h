// How an offer is shown and sold.
#pragma once

#include <memory>

#include "liveops/offers/special/SpecialOfferSelector.h"
#include "shop/IShop.h"
#include "ui/UIViewManager.h"

class SpecialOfferFlow final : public std::enable_shared_from_this<SpecialOfferFlow> {
public:
    SpecialOfferFlow(std::shared_ptr<IFeatureManager> features, std::shared_ptr<ShopItemPurchasing::IShop> shop,
                     std::shared_ptr<SpecialOffersGlobalCoolDown> coolDown, std::shared_ptr<OfferActivation> activation,
                     std::shared_ptr<SpecialOfferReports> reports)
        : features(std::move(features)),
          shop(std::move(shop)),
          coolDown(std::move(coolDown)),
          activation(std::move(activation)),
          reports(std::move(reports)) {}

    // Ends when the player has closed it, or has bought it and seen the rewards.
    Routine Run(IViewPresenter* views, SpecialOffer offer, FlowStartedReason reason);

private:
    friend class SpecialOfferPopupController;
    friend class SpecialOfferViewController;

    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<ShopItemPurchasing::IShop> shop;
    std::shared_ptr<SpecialOffersGlobalCoolDown> coolDown;
    std::shared_ptr<OfferActivation> activation;
    std::shared_ptr<SpecialOfferReports> reports;
};

// A moment at which an offer may come by itself.
class SpecialOfferPopupController final : public std::enable_shared_from_this<SpecialOfferPopupController> {
public:
    SpecialOfferPopupController(std::shared_ptr<SpecialOfferFlow> flow,
                                std::shared_ptr<const SpecialOfferSelector> selector)
        : flow(std::move(flow)), selector(std::move(selector)) {}
    Event<> PopupFlowStarted;  // there is an offer, and it comes now
    Routine Run(IViewPresenter* views, FlowStartedReason reason);
    bool BeginUnseen();       // the next one, which only has its button then
    bool HasBought() const {  // whether the player still has to see what he has bought
        flow->shop->DistributeCompletedPurchases();
        return selector->FindBought().has_value();
    }
    std::optional<SpecialOffer> GetOffer() const { return selector->GetOffer(); }

private:
    std::shared_ptr<SpecialOfferFlow> flow;
    std::shared_ptr<const SpecialOfferSelector> selector;
};
