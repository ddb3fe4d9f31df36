#pragma once

#include "liveops/features/FeatureTypeHandler.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/features/IPrerequisites.h"

// What the instances of one type need before they can be shown, as their settings name it. The context is the id of an
// instance. Derive one, and register it with IPrerequisites.
template <class Handler, Described MetaData>
class FeaturePrerequisitesProvider : public IPrerequisitesProvider {
public:
    FeaturePrerequisitesProvider(std::weak_ptr<IFeatureManager> features, std::shared_ptr<Handler> handler)
        : features(std::move(features)), handler(std::move(handler)) {}

    std::vector<std::shared_ptr<Prerequisite>> GetAllPrerequisites() const final {
        return GetPrerequisitesForContext({});
    }
    std::vector<std::shared_ptr<Prerequisite>> GetPrerequisitesForContext(std::string_view context) const final {
        const auto manager = features.lock();
        if (!manager) return {};
        // Includes instances that can't start yet, because they wait for the content that is asked for here.
        std::vector<FeatureData> instances = manager->GetFeatures(*handler);
        for (const FeatureInstance& instance : manager->GetActivatedFeaturesUnfiltered(*handler))
            instances.push_back(instance->GetFeatureData());
        std::vector<std::shared_ptr<Prerequisite>> needed;
        for (const FeatureData& instance : instances) {
            if (!context.empty() && instance.Id != context) continue;
            const auto metaData = manager->GetFeatureInstanceMetaData<MetaData>(instance);
            for (auto& prerequisite : GetPrerequisitesForFeatureInstance(*metaData))
                needed.push_back(std::move(prerequisite));
        }
        return needed;
    }

protected:
    virtual std::vector<std::shared_ptr<Prerequisite>> GetPrerequisitesForFeatureInstance(
        const MetaData& metaData) const = 0;

private:
    std::weak_ptr<IFeatureManager> features;  // held weakly, because the manager itself asks for the prerequisites
    std::shared_ptr<Handler> handler;
};
