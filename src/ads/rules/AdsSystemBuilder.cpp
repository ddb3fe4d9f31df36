#include "ads/AdsSystemBuilder.h"

#include "ads/rules/InterstitialPresenter.h"
#include "ads/rules/RewardedVideoPresenter.h"
#include "boot/BuilderOf.h"

namespace {

using Rules = std::shared_ptr<const AdConfigurationProvider>;

// None in the first time after the installation, and none soon after another.
struct InterstitialTimeRequirement final : IInterstitialRequirement {
    InterstitialTimeRequirement(Rules rules, std::shared_ptr<IInstallTime> installTime,
                                std::shared_ptr<IVantrelDateTime> clock)
        : rules(std::move(rules)), installTime(std::move(installTime)), clock(std::move(clock)) {}
    bool RequirementIsMet(const InterstitialProviderManagerData& data) const override {
        const InterstitialConfiguration& rule = rules->ActiveConfiguration().interstitials;
        return installTime->GetSecondsSinceFirstInstall() >= rule.minimumSecondsBeforeFirst &&
               (clock->UtcNow() - data.lastInterstitialShown).TotalSeconds() >= rule.minimumSecondsBetween;
    }
    Rules rules;
    std::shared_ptr<IInstallTime> installTime;
    std::shared_ptr<IVantrelDateTime> clock;
};

struct InterstitialNotPayingUserRequirement final : IInterstitialRequirement {
    explicit InterstitialNotPayingUserRequirement(std::shared_ptr<IPayingUserProvider> payer)
        : payer(std::move(payer)) {}
    bool RequirementIsMet(const InterstitialProviderManagerData&) const override { return !payer->IsPayingUser(); }
    std::shared_ptr<IPayingUserProvider> payer;
};

struct InterstitialLevelRequirement final : IInterstitialRequirement {
    InterstitialLevelRequirement(Rules rules, std::shared_ptr<IMainProgression> progression)
        : rules(std::move(rules)), progression(std::move(progression)) {}
    bool RequirementIsMet(const InterstitialProviderManagerData&) const override {
        return progression->GetFarthestUnlockedLevelIndex() >= rules->ActiveConfiguration().interstitials.levelRequired;
    }
    Rules rules;
    std::shared_ptr<IMainProgression> progression;
};

struct RewardedVideoLevelRequirement final : IRewardedVideoRequirement {
    RewardedVideoLevelRequirement(Rules rules, std::shared_ptr<IMainProgression> progression)
        : rules(std::move(rules)), progression(std::move(progression)) {}
    bool MeetsRequirement(AdGroupContext placement) const override {
        const auto* rule = rules->GetRewardedVideoPlacementConfig(placement);
        return rule && progression->GetFarthestUnlockedLevelHumanNumber() >= rule->levelRequired;
    }
    Rules rules;
    std::shared_ptr<IMainProgression> progression;
};

}  // namespace

AdsSystem AdsSystemBuilder::Build() {
    const auto& [music, analytics, configuration, account, installTime, payer, attribution] = needed;
    const auto clock = std::make_shared<VantrelDateTime>();
    const auto rules = std::make_shared<AdConfigurationProvider>(configuration, attribution, account);
    const auto videos = std::make_shared<RewardedVideoPresenter>(
        music, std::make_shared<RewardedVideoCoolDowns>(rules, clock), analytics);
    const auto interstitials = std::make_shared<InterstitialPresenter>(clock, analytics);
    interstitials->RegisterRequirement(std::make_shared<InterstitialTimeRequirement>(rules, installTime, clock));
    interstitials->RegisterRequirement(std::make_shared<InterstitialNotPayingUserRequirement>(payer));
    return {videos, videos, interstitials, rules};
}
template BuilderInfo BuilderOf<AdsSystemBuilder>();

AdManagerSystem AdManagerSystemBuilder::Build() {
    const auto& [rules, progression, videos, interstitials] = needed;
    interstitials->RegisterRequirement(std::make_shared<InterstitialLevelRequirement>(rules, progression));
    videos->RegisterRequirement(std::make_shared<RewardedVideoLevelRequirement>(rules, progression));
    return {};
}
template BuilderInfo BuilderOf<AdManagerSystemBuilder>();
