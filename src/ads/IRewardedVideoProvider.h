// For those who bring videos, and those who have a say in who is offered one.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "ads/IRewardedVideoPresenter.h"

struct VideoCompletedParameters {
    bool didComplete = false;      // the reward was earned
    std::string forceCloseReason;  // empty unless the video had to be closed by force
};

class IRewardedVideoProvider {
public:
    virtual ~IRewardedVideoProvider() = default;
    virtual bool AreVideosEnabled() const = 0;                                    // else it is never asked
    virtual int Priority() const = 0;                                             // the highest is asked first
    virtual std::string AdProviderDisplayName() const = 0;                        // for analytics
    virtual bool IsVideoAvailableForContext(AdGroupContext placement) const = 0;  // loaded, can be shown at once
    virtual bool IsPreparingVideoForContext(AdGroupContext placement) const = 0;  // its answer is still awaited
    virtual void RequestVideo() = 0;  // at each view that offers one, also while the last one is being loaded

    // Tells of each time that the video starts to play, that the reward is earned as soon as this is certain, and once
    // how it ended, before the routine ends. Only what is earned is given; the end is for analytics. A provider that
    // can't play it after all ends without a word. Whoever waits for the video may end the routine at any moment.
    virtual Routine ShowVideo(AdGroupContext placement, std::function<void()> videoStarted,
                              std::function<void()> rewardEarned,
                              std::function<void(VideoCompletedParameters)> videoCompleted) = 0;
};

class IRewardedVideoRequirement {
public:
    virtual ~IRewardedVideoRequirement() = default;
    virtual bool MeetsRequirement(AdGroupContext placement) const = 0;
};

// The other side of the presenter. All join while the game boots, and stay.
class IRewardedVideoRegistry {
public:
    virtual ~IRewardedVideoRegistry() = default;
    virtual void RegisterRewardedVideoProvider(std::shared_ptr<IRewardedVideoProvider> provider) = 0;  // each once
    virtual void RegisterRequirement(std::shared_ptr<IRewardedVideoRequirement> requirement) = 0;
};
