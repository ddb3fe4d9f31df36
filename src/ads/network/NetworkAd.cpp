#include "ads/network/NetworkAd.h"

#include "ads/network/AdTransitionView.h"
#include "analytics/BasicEvent.h"
#include "base/Log.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

struct AdMobAdGeneratedRevenueEvent : BasicEvent {
    int precision = 0;
    double value = 0;
    std::string currencyCode, adSource, adProvider;
    static void Describe(auto& type) {
        using Event = AdMobAdGeneratedRevenueEvent;
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"AdMobAdGeneratedRevenue"});
        type.Parameter("Precision", &Event::precision)
            .Parameter("Value", &Event::value)
            .Parameter("CurrencyCode", &Event::currencyCode);
        type.Parameter("AdSource", &Event::adSource).Parameter("AdProvider", &Event::adProvider);
    }
};

}  // namespace

NetworkAd::NetworkAd(std::shared_ptr<IAdNetworkAd> given, AdSources kind, std::shared_ptr<IAnalytics> analytics)
    : ad(std::move(given)), kind(kind) {
    subscriptions.push_back(ad->loaded.Subscribe([this] { loadingUntil = 0; }));
    subscriptions.push_back(ad->failedToLoad.Subscribe([this](const std::string& reason) {
        Log::Warning("the advertising network has nothing to show: {}", reason);
        loadingUntil = 0;
    }));
    subscriptions.push_back(ad->opening.Subscribe([this] { opening.Raise(); }));
    subscriptions.push_back(ad->rewarded.Subscribe([this] {
        gainedReward = true;
        rewarded.Raise();
    }));
    subscriptions.push_back(ad->closed.Subscribe([this] { isOpen = false; }));
    subscriptions.push_back(ad->failedToShow.Subscribe([this](const std::string& reason) {
        Log::Warning("the advertising network can't show what it has loaded: {}", reason);
        hasFailed = true;
        isOpen = false;
    }));
    subscriptions.push_back(ad->paid.Subscribe([analytics = std::move(analytics), kind](const AdRevenue& revenue) {
        AdMobAdGeneratedRevenueEvent event;
        event.precision = static_cast<int>(revenue.precision);
        event.value = static_cast<double>(revenue.micros) / 1e6;
        event.currencyCode = revenue.currencyCode;
        event.adSource = NameOf(kind);
        event.adProvider = revenue.servedBy;
        analytics->LogEvent(std::move(event));
    }));
}

void NetworkAd::Load() {
    constexpr double patience = 30;  // a network that is silent has none
    loadingUntil = Time::RealTime() + patience;
    ad->Load();
}

Routine NetworkAd::Show(EnumeratorResult<bool> wasForceClosed) {
    const Handle<AdTransitionView> view = UIViewManager::Instance().ShowView<AdTransitionView>().View();
    co_yield OnExit{[self = shared_from_this(), view] {
        self->subscriptions.clear();
        self->ad.reset();
        if (view) view->Close(0);
    }};
    const Subscription exit = view->ExitButtonClicked.Subscribe([this, wasForceClosed] {
        if (std::exchange(isOpen, false)) wasForceClosed.value = true;  // else it has just ended by itself
    });
    isOpen = true;
    ad->Show();
    while (isOpen && view) co_yield NextFrame{};
    if (view) view->Close(0);
    if (kind == AdSources::RewardedVideo && !hasFailed && !wasForceClosed) co_yield AwaitReward();
}

// Some networks tell of the reward only after the end. Until then the player sees the game again, but can't tap yet.
Routine NetworkAd::AwaitReward() {
    constexpr float patience = 0.5f;  // seconds, without those for which the advertisement has paused the game
    co_yield OnExit{UICamera::EnableInput};
    UICamera::DisableInput();
    for (float waited = 0; !gainedReward && waited < patience; waited += Time::UnscaledDelta()) co_yield NextFrame{};
}
