#pragma once

#include "ads/IInterstitialPresenter.h"
#include "ads/promotion/PromotionChannel.h"
#include "ui/UIQuads.h"
#include "ui/UIView.h"

// A picture of another game of ours, as large as the screen: (advertisement, its picture). It can be closed from its
// first moment on.
class CrossPromotionInterstitialView final : public UIView {
public:
    static void Describe(Description<CrossPromotionInterstitialView>& type);
    static constexpr const char* placement = "Popup";

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void AdClicked();

    std::vector<Handle<UITextureQuad>> images;  // the picture, and what fills the screen around it
};

class InterstitialProvider final : public IInterstitialProvider,
                                   public std::enable_shared_from_this<InterstitialProvider> {
public:
    explicit InterstitialProvider(std::shared_ptr<ICrossPromotionAdRetriever> channel) : channel(std::move(channel)) {}

    int Priority() const override { return 1; }
    std::string AdProviderDisplayName() const override { return "CrossPromotion"; }
    bool IsInterstitialAvailable() const override { return channel->GetPresentablePromotion() != nullptr; }
    void RequestInterstitial() override { channel->UpdateCrossPromotionAd(); }
    Routine ShowInterstitial(std::function<void()> interstitialStarted,
                             std::function<void(InterstitialCompletedParameters)> interstitialCompleted) override;

private:
    std::shared_ptr<ICrossPromotionAdRetriever> channel;
};
