#pragma once

#include <memory>

#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"
#include "liveops/features/IFeatureSyncPoints.h"
#include "ui/UIViewManager.h"

struct FeatureManagerProviderSystem {
    std::shared_ptr<IFeatureSyncPoints> featureSyncPoints;
};
struct FeatureManagerProviderSystemBuilder final
    : SystemBuilder<FeatureManagerProviderSystem, IFullScreenManager, UIViewManager> {
    FeatureManagerProviderSystem Build();
};
