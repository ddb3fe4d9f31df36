#include "liveops/features/manager/FeatureSchedule.h"

#include <algorithm>

#include "base/Lists.h"

namespace {

const FeatureData* FindIn(std::initializer_list<const std::vector<FeatureData>*> lists, const FeatureData& feature) {
    for (const auto* list : lists) {
        for (const FeatureData& planned : *list) {
            if (planned.Id == feature.Id && planned.Type == feature.Type) return &planned;
        }
    }
    return nullptr;
}

}  // namespace

FeatureSchedule::FeatureSchedule(const SynchronizationData& received)
    : available(received.cloudAvailableFeatures),
      unavailable(received.cloudUnavailableFeatures),
      upcoming(received.cloudUpcomingFeatures),
      unsupported(received.cloudUnsupportedFeatures) {}

void FeatureSchedule::SortByStart() {
    for (auto* list : {&available, &unavailable, &upcoming, &unsupported})
        std::ranges::stable_sort(*list, {}, &FeatureData::StartUnixTime);
}

const FeatureData* FeatureSchedule::Find(const FeatureData& feature) const {
    return FindIn({&available, &unavailable, &upcoming, &unsupported}, feature);
}
const FeatureData* FeatureSchedule::FindBegun(const FeatureData& feature) const {
    return FindIn({&available, &unavailable}, feature);
}

std::vector<FeatureData> FeatureSchedule::All() const {
    std::vector<FeatureData> all;
    for (const auto* list : {&available, &unavailable, &upcoming, &unsupported}) AppendTo(all, *list);
    return all;
}
