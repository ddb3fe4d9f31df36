#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ads/IAdNetwork.h"
#include "analytics/Analytics.h"
#include "engine/app/Time.h"
#include "runtime/Routine.h"

// One advertisement of the network, from its loading to its end.
class NetworkAd final : public std::enable_shared_from_this<NetworkAd> {
public:
    NetworkAd(std::shared_ptr<IAdNetworkAd> ad, AdSources kind, std::shared_ptr<IAnalytics> analytics);

    Event<> opening, rewarded;

    void Load();
    bool IsLoading() const { return Time::RealTime() < loadingUntil; }
    bool IsAvailable() const { return ad && ad->IsLoaded(); }
    bool IsConsumed() const { return !IsLoading() && !IsAvailable(); }  // seen, failed, or too old

    // Shows the advertisement, and ends when it has closed. The player can always go back to the game, even when the
    // network's software hangs.
    Routine Show(EnumeratorResult<bool> wasForceClosed);
    bool GainedReward() const { return gainedReward; }
    bool HasFailed() const { return hasFailed; }  // there was nothing to see

private:
    Routine AwaitReward();

    std::shared_ptr<IAdNetworkAd> ad;  // null once it was shown
    std::vector<Subscription> subscriptions;
    const AdSources kind;
    bool isOpen = false, gainedReward = false, hasFailed = false;
    double loadingUntil = 0;
};
