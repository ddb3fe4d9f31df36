#pragma once

#include "ads/AdConfiguration.h"
#include "ads/IInterstitialPresenter.h"
#include "ads/IPayingUserProvider.h"
#include "ads/IRewardedVideoProvider.h"
#include "analytics/Analytics.h"
#include "analytics/InstallFacts.h"
#include "boot/SystemBuilder.h"
#include "levels/IMainProgression.h"
#include "platform/Configuration.h"
#include "presentation/IAudioManager.h"

struct AdsSystem {
    std::shared_ptr<IRewardedVideoPresenter> rewardedVideoPresenter;
    std::shared_ptr<IRewardedVideoRegistry> rewardedVideoRegistry;  // the same
    std::shared_ptr<IInterstitialPresenter> interstitialPresenter;
    std::shared_ptr<AdConfigurationProvider> adConfigurationProvider;
};
struct AdsSystemBuilder final
    : SystemBuilder<AdsSystem, IMusicControlProvider, IAnalytics, IConfigurationManager, IAccount, IInstallTime,
                    IPayingUserProvider, IPersistableAttributionCache> {
    AdsSystem Build();
};

// Has both wait until the player has come far enough.
struct AdManagerSystem {};
struct AdManagerSystemBuilder final : SystemBuilder<AdManagerSystem, AdConfigurationProvider, IMainProgression,
                                                    IRewardedVideoRegistry, IInterstitialPresenter> {
    AdManagerSystem Build();
};
