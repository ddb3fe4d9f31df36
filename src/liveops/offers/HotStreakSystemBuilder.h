#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/offers/HotStreakManager.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

struct HotStreakSystem {
    std::shared_ptr<HotStreakManager> hotStreak;
};
struct HotStreakSystemBuilder final : SystemBuilder<HotStreakSystem, IFeatureManager, IPlayFlowEvents,
                                                    IConfigurationManager, IAnalytics, IMapPopupManager> {
    HotStreakSystem Build();
};
