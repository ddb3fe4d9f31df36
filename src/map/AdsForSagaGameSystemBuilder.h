#pragma once

#include "ads/IInterstitialPresenter.h"
#include "ads/IRewardedVideoPresenter.h"
#include "ads/Placements.h"
#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"

// Has advertisements fetched each time the main map is about to appear, and interstitials shown there after a level.
struct AdsForSagaGameSystem {};
struct AdsForSagaGameSystemBuilder final
    : SystemBuilder<AdsForSagaGameSystem, IFullScreenManager, IInterstitialPresenter, IRewardedVideoPresenter,
                    IPlacementRunnableRegistry> {
    AdsForSagaGameSystem Build();
};
