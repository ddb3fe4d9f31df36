#include "ads/rules/InterstitialPresenter.h"

#include "ads/rules/AddProvider.h"
#include "analytics/BasicEvent.h"
#include "base/Log.h"
#include "runtime/VantrelLogger.h"

namespace {

struct InterstitialBasicEvent : BasicEvent {
    std::string adProvider;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().Parameter("AdProvider", &InterstitialBasicEvent::adProvider);
    }
};
struct InterstitialImpressionEvent : InterstitialBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<InterstitialBasicEvent>().With(AnalyticsEvent{"interstitialImpression"});
    }
};
struct InterstitialCompletedEvent : InterstitialBasicEvent {
    bool didForceClose = false;
    static void Describe(auto& type) {
        type.template Extends<InterstitialBasicEvent>().With(AnalyticsEvent{"interstitialCompleted"});
        type.Parameter("DidForceClose", &InterstitialCompletedEvent::didForceClose);
    }
};

}  // namespace

void InterstitialPresenter::Register(std::shared_ptr<IInterstitialProvider> provider) {
    AddProvider(providers, std::move(provider));
}

bool InterstitialPresenter::IsInterstitialAvailable() const {
    return std::ranges::any_of(providers, [](const auto& provider) { return provider->IsInterstitialAvailable(); });
}

void InterstitialPresenter::RequestInterstitial() {
    for (const auto& provider : providers) provider->RequestInterstitial();
}

bool InterstitialPresenter::AreRequirementsMet() {
    if (PutRight(shown->lastInterstitialShown, clock->UtcNow())) shown.Save();
    return std::ranges::all_of(requirements,
                               [this](const auto& requirement) { return requirement->RequirementIsMet(*shown); });
}

Routine InterstitialPresenter::ShowInterstitial() {
    const auto found = std::ranges::find_if(providers, [](const auto& one) { return one->IsInterstitialAvailable(); });
    if (const bool isAllowed = AreRequirementsMet(); !isAllowed || found == providers.end()) {
        VantrelLogger::Warning(LogCategory::ads, [isAllowed] {
            return isAllowed ? "Failed showing interstitial, no provider had an interstitial available."
                             : "Could not show interstitials as requirements are not met.";
        });
        co_return;
    }
    const auto provider = *found;
    Log::Info("{} shows an interstitial", provider->AdProviderDisplayName());
    co_yield provider->ShowInterstitial(
        [analytics = analytics, provider] {
            analytics->LogEvent(InterstitialImpressionEvent{{.adProvider = provider->AdProviderDisplayName()}});
        },
        [self = shared_from_this(), provider](const InterstitialCompletedParameters& interstitial) {
            self->WasClosed(*provider, interstitial);
        });
}

// The pause until the next interstitial begins when the player closes this one.
void InterstitialPresenter::WasClosed(const IInterstitialProvider& provider,
                                      const InterstitialCompletedParameters& interstitial) {
    analytics->LogEvent(
        InterstitialCompletedEvent{{.adProvider = provider.AdProviderDisplayName()}, interstitial.didForceClose});
    shown->lastInterstitialShown = clock->UtcNow();
    ++shown->totalInterstitialsShown;
    shown.Save();
}
