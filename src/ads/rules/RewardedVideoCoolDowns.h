#pragma once

#include <map>
#include <memory>
#include <optional>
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
    bool IsInCooldown(AdGroupContext placement) { return SecondsLeft(placement) > 0; }
    std::string GetTimeLeftString(AdGroupContext placement);  // "04:59", "25:00:00"; empty when there is none

private:
    // When the last video of this placement was watched to its end, if there was one.
    std::optional<DateTime>& LastVideo(AdGroupContext placement);
    int SecondsLeft(AdGroupContext placement);

    std::shared_ptr<const AdConfigurationProvider> rules;
    std::shared_ptr<IVantrelDateTime> clock;
    std::map<std::string, std::optional<DateTime>> lastVideos;  // as they are stored, for those that were asked for
};
