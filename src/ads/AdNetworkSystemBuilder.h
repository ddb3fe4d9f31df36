#pragma once

#include "ads/IAdNetwork.h"
#include "ads/IInterstitialPresenter.h"
#include "ads/IRewardedVideoProvider.h"
#include "ads/InterstitialAdUnits.h"
#include "analytics/Analytics.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"

struct AdMobConfig {
    bool areAdsMuted = false;  // as the game starts
    static void Describe(auto& type) {
        type.With(ConfigProvider{"AdMobConfig"}).Json("AdsMuted", &AdMobConfig::areAdsMuted);
    }
};

// Starts the advertising network, where there is one, and lets it serve videos and interstitials.
struct AdNetworkSystem {};
struct AdNetworkSystemBuilder final
    : SystemBuilder<AdNetworkSystem, IAdNetwork, IRewardedVideoRegistry, IInterstitialPresenter, IAnalytics,
                    IConfigurationManager, IConstantsProvider, IAdUnitIDsProvider> {
    AdNetworkSystem Build();
};
