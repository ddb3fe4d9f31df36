#pragma once

#include <memory>

#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"
#include "ui/UIViewManager.h"

// The moments at which nobody sees what changes: the screen is black between two screens, or between two views.
class IFeatureSyncPoints {
public:
    virtual ~IFeatureSyncPoints() = default;
    Event<> SafeForFeaturesToSync;
};

struct FeatureManagerProviderSystem {
    std::shared_ptr<IFeatureSyncPoints> featureSyncPoints;
};
class FeatureManagerProviderSystemBuilder final
    : public SystemBuilder<FeatureManagerProviderSystem, IFullScreenManager, UIViewManager> {
public:
    using SystemBuilder::SystemBuilder;
    FeatureManagerProviderSystem Build() override;
};
