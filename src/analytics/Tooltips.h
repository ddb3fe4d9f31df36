#pragma once

#include <memory>
#include <optional>
#include <string>

#include "analytics/Analytics.h"
#include "analytics/BasicEvent.h"

// The player has pressed a reward of a live feature to see what is in it.
struct TooltipShown : BasicEvent {
    std::string featureType;
    int rewardId = 0;                            // which one of the feature, or of its track, from 1
    int rewardQuantity = 0;                      // of how many
    std::optional<std::string> featureInstance;  // its id in the server's schedule
    std::optional<std::string> subFeatureName;   // the track, where there are several
    std::optional<std::string> rewardContext;    // the kind of prize: a chest, ...

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"Tooltip"});
        type.Parameter("FeatureInstanceID", &TooltipShown::featureInstance)
            .Parameter("FeatureType", &TooltipShown::featureType)
            .Parameter("SubFeatureName", &TooltipShown::subFeatureName);
        type.Parameter("RewardID", &TooltipShown::rewardId)
            .Parameter("RewardQuantity", &TooltipShown::rewardQuantity)
            .Parameter("RewardContext", &TooltipShown::rewardContext);
    }
};

class ITooltipListener {
public:
    virtual ~ITooltipListener() = default;
    virtual void TooltipWasShown(TooltipShown tooltip) = 0;
};

// Reports them.
class AnalyticsTooltipListener final : public ITooltipListener {
public:
    explicit AnalyticsTooltipListener(std::shared_ptr<IAnalytics> analytics) : analytics(std::move(analytics)) {}
    void TooltipWasShown(TooltipShown tooltip) override { analytics->LogEvent(std::move(tooltip)); }

private:
    std::shared_ptr<IAnalytics> analytics;
};
