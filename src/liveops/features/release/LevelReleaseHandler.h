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
    using FeatureTypeHandler::FeatureTypeHandler;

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
};
