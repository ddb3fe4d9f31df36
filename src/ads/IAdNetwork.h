// What the game asks of the software of an advertising network.
#pragma once

#include <memory>
#include <string>

#include "base/Event.h"

enum class AdSources : int { Interstitial, RewardedVideo };

// What the network pays for one that was seen.
struct AdRevenue {
    enum class Precision : int { Unknown, Estimated, PublisherProvided, Precise };

    std::int64_t micros = 0;  // millionths of the currency
    std::string currencyCode;
    Precision precision = Precision::Unknown;
    std::string servedBy;  // which of the networks behind this one
};

// One advertisement: loaded once, and shown once at most. Each load and each show ends with one event, never within the
// call. Who lets go of it releases it, also while it is seen.
class IAdNetworkAd {
public:
    virtual ~IAdNetworkAd() = default;
    virtual void Load() = 0;
    virtual bool IsLoaded() const = 0;  // until it is shown, or too old
    virtual void Show() = 0;

    Event<> loaded, opening, rewarded, closed;  // the reward comes before the end, or just after it
    Event<const std::string&> failedToLoad, failedToShow;
    Event<const AdRevenue&> paid;
};

class IAdNetwork {
public:
    virtual ~IAdNetwork() = default;
    virtual bool IsAvailable() const = 0;  // otherwise nobody asks for more
    virtual void Start(bool isMuted) = 0;
    virtual std::shared_ptr<IAdNetworkAd> Make(AdSources kind, const std::string& adUnit) = 0;
};
