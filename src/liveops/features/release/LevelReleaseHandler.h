#pragma once

#include "levels/IMainProgression.h"
#include "liveops/features/FeatureTypeHandler.h"

struct LevelReleaseFeatureMetaData {
    int MaxAvailableHumanNumber = 0;  // the highest released level, as players count
    static void Describe(auto& type) {
        type.Json("maxAvailableHumanNumber", &LevelReleaseFeatureMetaData::MaxAvailableHumanNumber);
    }
};

struct LevelReleaseTypeCustomData final : FeatureTypeCustomData {
    int LastKnownMaxAvailableHumanLevelNumber = 0;  // never goes down
    static void Describe(auto& type) {
        type.template Extends<FeatureTypeCustomData>().Json(
            "hln", &LevelReleaseTypeCustomData::LastKnownMaxAvailableHumanLevelNumber);
    }
};

class LevelReleaseFeatureHandler final
    : public FeatureTypeHandler<FeatureInstanceCustomData, LevelReleaseFeatureMetaData, LevelReleaseTypeCustomData>,
      public ILevelAmountProvider {
public:
    explicit LevelReleaseFeatureHandler(std::weak_ptr<IFeatureManager> features)
        : FeatureTypeHandler(std::move(features)) {
        // Who has won all levels may only look whether there are more, and sees no dark screen after the schedule has
        // come. What begins now opens them at his next start.
        scheduleUpdated = Manager().OnFeatureListUpdated.Subscribe([this] {
            if (IsInTheWay()) DeactivateFeature();
            if (CanActivateFeature()) ActivateFeature();
        });
    }

    std::string_view FeatureType() const override { return "level-release"; }
    int MetaDataVersion() const override { return 3; }
    std::optional<Json> UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) override;
    void FadeToBlack() override;
    void FeatureRemovedFromDashboard(const FeatureInstance& instance) override {
        Manager().DeactivateFeature(*this, instance);
    }

    int GetMaxAvailableHumanNumber() const override;

private:
    void MergeFeatureInstanceStates(FeatureInstanceCustomData&, const FeatureInstanceCustomData&,
                                    const FeatureInstanceCustomData&) override {}
    void MergeFeatureTypeState(LevelReleaseTypeCustomData& merged, const LevelReleaseTypeCustomData& current,
                               const LevelReleaseTypeCustomData& cloud) override;
    void Apply();

    Subscription scheduleUpdated;
};
