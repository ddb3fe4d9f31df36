#pragma once

#include "liveops/features/schedule/FeaturesCloud.h"

// Plans events where there is no backend: those of `Resources/Configuration/calendar.json`, each in a rhythm of its
// own.
class FeatureCalendar final : public IFeaturesCloud {
public:
    Routine RefreshFeatures(std::shared_ptr<IFeatureManager> features,
                            EnumeratorResult<SynchronizationData> result) override;
};
