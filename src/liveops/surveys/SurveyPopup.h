#pragma once

#include <memory>

#include "liveops/features/FeatureTypeHandler.h"
#include "liveops/surveys/SurveyManager.h"
#include "platform/MapPopups.h"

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

// Shows one survey after another on the map, each once.
class SurveyNormalPopup final : public IMapPopup {
public:
    SurveyNormalPopup(std::shared_ptr<SurveyManager> surveyManager, std::shared_ptr<IFeatureManager> featureManager,
                      std::shared_ptr<SurveyNormalFeatureTypeHandler> handler)
        : surveyManager(std::move(surveyManager)),
          featureManager(std::move(featureManager)),
          handler(std::move(handler)) {}

    std::string_view Name() const override { return "SurveyNormalPopup"; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override;

private:
    std::shared_ptr<SurveyManager> surveyManager;
    std::shared_ptr<IFeatureManager> featureManager;
    std::shared_ptr<SurveyNormalFeatureTypeHandler> handler;
};
