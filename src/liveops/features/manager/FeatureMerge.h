#pragma once

#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/manager/FeatureManager.h"

// Joins what two devices of one player have kept of their features, and repairs records that don't fit their handlers.
class FeatureMerge {
public:
    // `last` is what both devices knew when they last met; null when they never have.
    FeatureMerge(FeatureManager& manager, FeatureManagerPersistableState& local,
                 const FeatureManagerPersistableState* last = nullptr)
        : manager(manager), local(local), last(last) {}

    void MergeTypes(FeatureManagerPersistableState cloud);
    void CleanStateIfInvalid(FeatureManagerPersistableState& state);

private:
    using Instances = std::vector<FeatureInstance>;
    // Runs an action for one feature. An error is reported, and the other features go on.
    template <class Action>
    void Try(const IFeatureTypeHandler& handler, const char* problem, Action action);
    void CleanIfInvalid(IFeatureTypeHandler& handler, FeatureTypeData& data);
    Instances MergeMultiple(IFeatureTypeHandler& handler, Instances current, Instances cloud);
    FeatureInstance MergeSingle(IFeatureTypeHandler& handler, FeatureInstance current, FeatureInstance cloud);
    FeatureInstance Join(IFeatureTypeHandler& handler, const FeatureInstance& current, const FeatureInstance& cloud,
                         const FeatureInstance& survivor);
    std::shared_ptr<FeatureTypeCustomData> MergeTypeData(IFeatureTypeHandler& handler, const FeatureTypeData& current,
                                                         const FeatureTypeData& cloud);
    // Updates the instance from the schedule. Null when it has ended.
    FeatureInstance CleanFeature(FeatureInstance instance);
    bool IsKnown(const FeatureInstance& instance) const;
    void GiveWhatWaits(IFeatureTypeHandler& handler, const FeatureInstance& instance);
    void EndOld(IFeatureTypeHandler& handler, const FeatureInstance& instance);

    FeatureManager& manager;
    FeatureManagerPersistableState& local;
    const FeatureManagerPersistableState* last;
};
