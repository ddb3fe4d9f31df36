#include "ads/promotion/Interstitials.h"

#include "ui/UIViewManager.h"

using Advertisement = std::shared_ptr<ICrossPromotionAd>;

void CrossPromotionInterstitialView::Describe(Description<CrossPromotionInterstitialView>& type) {
    type.Extends<UIView>()
        .Field("images", &CrossPromotionInterstitialView::images)
        .Message("AdClicked", &CrossPromotionInterstitialView::AdClicked);
}

void CrossPromotionInterstitialView::ViewLoad(const ViewParameters&) {
    const auto* picture = Parameter<std::shared_ptr<Texture>>(1);
    for (const auto& image : images) {
        if (picture) image->SetTexture(*picture);
    }
}

void CrossPromotionInterstitialView::AdClicked() {
    const auto* ad = Parameter<Advertisement>(0);
    if (ad) OpenPromotedGame(*ad, placement);
}

// The routine ends as soon as the view is closed, whoever closes it.
Routine InterstitialProvider::ShowInterstitial(
    std::function<void()> interstitialStarted,
    std::function<void(InterstitialCompletedParameters)> interstitialCompleted) {
    const EnumeratorResult<TakenPromotion> taken;
    co_yield TakePromotion(channel, taken);
    const auto [ad, picture] = taken.value;
    if (!picture) co_return;

    const auto shown = UIViewManager::Instance().ShowView<CrossPromotionInterstitialView>(ad, picture);
    co_yield OnExit{[view = Handle<UIView>(shown.View())] {
        if (view) view->Close(0);
    }};
    ad->ReportAsShown(CrossPromotionInterstitialView::placement);
    interstitialStarted();
    co_yield shown.WaitForClose();
    ad->ReportAsClosed(CrossPromotionInterstitialView::placement);
    interstitialCompleted({});
}
