#pragma once

#include <memory>
#include <string>

#include "ads/AdConfiguration.h"
#include "runtime/DateHelper.h"

// How long each placement rests after a video that was watched to its end.
class RewardedVideoCoolDowns final {
public:
    RewardedVideoCoolDowns(std::shared_ptr<const AdConfigurationProvider> rules,
                           std::shared_ptr<IVantrelDateTime> clock)
        : rules(std::move(rules)), clock(std::move(clock)) {}

    bool IsPlacementEnabled(AdGroupContext placement) const;
    void VideoWasCompleted(AdGroupContext placement);
    bool IsInCooldown(AdGroupContext placement) const { return SecondsLeft(placement) > 0; }
    std::string GetTimeLeftString(AdGroupContext placement) const;  // "04:59", "25:00:00"; empty when there is none

private:
    int SecondsLeft(AdGroupContext placement) const;

    std::shared_ptr<const AdConfigurationProvider> rules;
    std::shared_ptr<IVantrelDateTime> clock;
};
