#include "liveops/offers/special/SpecialOfferFlow.h"

#include "inventory/HeldBars.h"
#include "liveops/offers/special/OfferRewards.h"
#include "liveops/offers/special/SpecialOfferView.h"
#include "ui/UISetup.h"

// Shows one offer. The mark that the shop leaves is the only proof that the offer was bought.
class SpecialOfferViewController final : public std::enable_shared_from_this<SpecialOfferViewController> {
public:
    SpecialOfferViewController(std::shared_ptr<SpecialOfferFlow> flow, SpecialOffer offer)
        : flow(std::move(flow)), offer(std::move(offer)) {}

    Routine ShowView(IViewPresenter* views, EnumeratorResult<bool> wasPurchased) {
        view = &SpecialOfferView::Create(offer);
        const Subscription accept = view->OnAcceptButtonClicked.Subscribe([this] { StartPurchase(); });
        const Subscription dismiss = view->OnDismissButtonClicked.Subscribe([this] { closeView = true; });
        views->ShowViewInstance(*view);
        // Waits until the offer was bought, perhaps with a late payment, or until the view has gone. The offer may also
        // end on another device.
        while (IsShown() && !closeView) {
            if (!isBuying) TakePurchase(true);
            if (!isBuying && !offer.IsActivated()) closeView = true;
            if (!closeView) co_yield NextFrame{};
        }
        wasPurchased.value = purchased;
        if (IsShown()) view->Close(purchased);
        bars = {};  // from here on the view of the rewards holds the bars
    }

private:
    bool IsShown() const { return view && !view->IsClosing(); }

    void StartPurchase() {
        if (!isBuying) TakePurchase(true);
        if (purchased) return;
        const bool wasBuying = std::exchange(isBuying, true);
        flow->reports->LogSpecialOfferBuyStarted(offer);
        const bool hasBegun =
            flow->shop->Purchase({.iapIdentifier = offer.GetIAPIdentifierNow(),
                                  .coinPrice = offer.GetCoinPriceNow(),
                                  .coinAnimationTarget = &view->Owner(),
                                  .gameItems = offer.GetRewardsAsGameItems()},
                                 "specialOffer", [self = shared_from_this()] { self->PurchaseDone(); });
        if (!hasBegun) isBuying = wasBuying;  // the shop is still working on another purchase
    }

    void PurchaseDone() {
        TakePurchase(false);
        // If the offer was bought after its view had closed, it is shown once more with its rewards.
        if (!purchased && !offer.PendingPurchaseExists()) flow->reports->LogSpecialOfferBuyAborted(offer);
        isBuying = false;
    }

    void TakePurchase(bool wasDeferred) {
        flow->shop->DistributeCompletedPurchases();
        if (IsShown() && offer.PendingPurchaseExists()) Complete(wasDeferred);
    }

    // Ends the offer in the same step in which its mark is taken, so that the player can't get it twice, whenever the
    // game ends.
    void Complete(bool wasDeferred) {
        bars = HeldBars(*view, offer.GetReward());  // held until the rewards are shown
        // Coins are heard as they are spent.
        if (offer.GetType() == SpecialOfferTypeEnum::IAP) UISetup::Get().purchaseSuccessful.Play();
        flow->reports->LogSpecialOfferBuyPurchased(offer, wasDeferred);
        flow->activation->DeactivateOffer(offer.FeatureInstanceId(), DeactivationReason::RewardGiven);
        closeView = purchased = true;
    }

    std::shared_ptr<SpecialOfferFlow> flow;
    SpecialOffer offer;
    Handle<SpecialOfferView> view;
    HeldBars bars;
    bool closeView = false, purchased = false, isBuying = false;
};

Routine SpecialOfferFlow::Run(IViewPresenter* views, SpecialOffer offer, FlowStartedReason reason) {
    activation->EnsureOfferIsActivated(offer);
    offer.SetLastShowingTimeStamp();
    coolDown->Reset();
    features->Save();
    reports->LogSpecialOfferFlowStarted(offer, reason);
    // Kept here, because they can't be looked up after the offer has ended.
    const std::vector<ItemAmount> rewards = offer.GetReward();
    const EnumeratorResult<bool> wasPurchased;
    co_yield std::make_shared<SpecialOfferViewController>(shared_from_this(), offer)->ShowView(views, wasPurchased);
    if (wasPurchased.value) co_yield OfferRewards::AnimateClaimingRewards(rewards);
}

bool SpecialOfferPopupController::BeginUnseen() {
    flow->shop->DistributeCompletedPurchases();
    const auto offer = selector->GetOffer();
    const bool isNew = offer && !offer->IsActivated();
    if (isNew) flow->activation->EnsureOfferIsActivated(*offer);
    flow->activation->DeactivateExpiredOffers();
    return isNew;
}

Routine SpecialOfferPopupController::Run(IViewPresenter* views, FlowStartedReason reason) {
    flow->shop->DistributeCompletedPurchases();
    const auto offer = selector->GetOffer();
    if (offer) {
        PopupFlowStarted.Raise();
        co_yield flow->Run(views, *offer, reason);
    }
    flow->activation->DeactivateExpiredOffers();
}
