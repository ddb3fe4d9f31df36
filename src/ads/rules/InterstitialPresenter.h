#pragma once

#include <vector>

#include "ads/IInterstitialPresenter.h"
#include "analytics/Analytics.h"
#include "runtime/DateHelper.h"
#include "runtime/Stored.h"

class InterstitialPresenter final : public IInterstitialPresenter,
                                    public std::enable_shared_from_this<InterstitialPresenter> {
public:
    InterstitialPresenter(std::shared_ptr<IVantrelDateTime> clock, std::shared_ptr<IAnalytics> analytics)
        : clock(std::move(clock)), analytics(std::move(analytics)) {}

    void Register(std::shared_ptr<IInterstitialProvider> provider) override;
    void RegisterRequirement(std::shared_ptr<IInterstitialRequirement> requirement) override {
        requirements.push_back(std::move(requirement));
    }
    bool IsInterstitialAvailable() const override;
    void RequestInterstitial() override;
    Routine ShowInterstitial() override;
    int TotalInterstitialsShown() const override { return shown->totalInterstitialsShown; }

private:
    bool AreRequirementsMet();
    void WasClosed(const IInterstitialProvider& provider, const InterstitialCompletedParameters& interstitial);

    std::shared_ptr<IVantrelDateTime> clock;
    std::shared_ptr<IAnalytics> analytics;
    Stored<InterstitialProviderManagerData> shown{"Interstitial", "ProviderManagerData"};
    std::vector<std::shared_ptr<IInterstitialProvider>> providers;  // in the order in which they are asked
    std::vector<std::shared_ptr<IInterstitialRequirement>> requirements;
};
