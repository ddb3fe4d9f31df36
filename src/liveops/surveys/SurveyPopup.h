#pragma once

#include <memory>

#include "liveops/features/FeatureTypeHandler.h"
#include "liveops/surveys/SurveyManager.h"

// Surveys are features: each that is scheduled starts at the next black screen.
class SurveyNormalFeatureTypeHandler final : public ShownFeatureTypeHandler<SurveyMetaData> {
public:
    using ShownFeatureTypeHandler::ShownFeatureTypeHandler;

    std::string_view FeatureType() const override { return "survey-normal"; }
    bool AllowMultipleFeatureInstances() const override { return true; }
    int MetaDataVersion() const override { return 3; }
    std::optional<Json> UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) override;
    void FadeToBlack() override;
};
