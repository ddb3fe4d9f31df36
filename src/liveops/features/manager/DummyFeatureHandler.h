#pragma once

#include "liveops/features/FeatureTypeHandler.h"

// Runs features that do nothing, so that the backend can try its schedule on games that are out.
class DummyFeatureHandler final : public ShownFeatureTypeHandler<FeatureMetaData> {
public:
    explicit DummyFeatureHandler(const std::shared_ptr<IFeatureManager>& manager) : ShownFeatureTypeHandler(manager) {
        listUpdated = manager->OnFeatureListUpdated.Subscribe([this] {
            for (const FeatureData& feature : Manager().GetAvailableFeatures(*this)) {
                if (Manager().CanActivateFeature(*this, feature)) Manager().ActivateFeature(*this, feature);
            }
        });
    }

    std::string_view FeatureType() const override { return "dummy"; }
    bool AllowMultipleFeatureInstances() const override { return true; }
    void FeatureRemovedFromDashboard(const FeatureInstance& instance) override {
        Manager().DeactivateFeature(*this, instance);
    }

private:
    Subscription listUpdated;
};
