#pragma once

#include <vector>

#include "liveops/features/FeatureData.h"
#include "liveops/features/schedule/FeaturesCloud.h"

// What the backend plans: each list by start.
struct FeatureSchedule {
    std::vector<FeatureData> available, unavailable, upcoming, unsupported;

    FeatureSchedule() = default;
    explicit FeatureSchedule(const SynchronizationData& received);

    void SortByStart();
    const FeatureData* Find(const FeatureData& feature) const;  // in any of the lists
    const FeatureData* FindBegun(const FeatureData& feature) const;
    std::vector<FeatureData> All() const;
};
