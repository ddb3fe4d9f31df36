#include "liveops/surveys/SurveyPopup.h"

#include "boot/BuilderOf.h"
#include "liveops/surveys/SurveySystemBuilder.h"

// Settings that were written for versions before the third can't be shown any more.
std::optional<Json> SurveyNormalFeatureTypeHandler::UpgradeMetaData(const Json& metaData, int fromVersion,
                                                                    int toVersion) {
    if (toVersion != fromVersion + 1 || fromVersion < 0 || toVersion > 2) return std::nullopt;
    return metaData;
}

void SurveyNormalFeatureTypeHandler::FadeToBlack() {
    IFeatureManager& features = Manager();
    // Those that the player wasn't asked in time, and those without questions, which he never is.
    for (const FeatureInstance& survey : features.GetActivatedFeaturesUnfiltered(*this)) {
        if (features.ShouldDeactivateFeature(*this, survey)) features.DeactivateFeature(*this, survey);
    }
    for (const FeatureData& survey : features.GetFeatures(*this)) {
        if (features.CanActivateFeature(*this, survey)) features.ActivateFeature(*this, survey);
    }
}

// Adds all surveys that ask something. One without questions is skipped, so that it doesn't hold up the others.
void SurveyNormalPopup::TryShowPopup(int, MapPopupFlow& flow) {
    for (const FeatureInstance& instance : featureManager->GetActivatedFeatures(*handler)) {
        const auto survey = handler->GetMetaData(instance->GetFeatureData());
        if (!survey || !survey->HasQuestions() || !featureManager->IsOn(*handler, instance)) continue;
        // The settings may be merged with another device's while the survey is shown, which replaces the instance by
        // another object. So it is looked up again.
        const auto end = [features = featureManager, handler = handler, id = instance->Id()] {
            if (auto current = features->GetActivatedFeature(*handler, id))
                features->DeactivateFeature(*handler, std::move(current));
        };
        flow.AddPopup(surveyManager->StartSurvey(instance->Id(), *survey, end));
        return;
    }
}

SurveySystem SurveySystemBuilder::Build() {
    const auto& [features, analytics, inventory, popups] = needed;
    const auto surveys = std::make_shared<SurveyNormalFeatureTypeHandler>(features);
    features->RegisterFeatureHandler(surveys);
    popups->RegisterPopupObject(
        std::make_shared<SurveyNormalPopup>(std::make_shared<SurveyManager>(analytics, inventory), features, surveys));
    return {surveys};
}
template BuilderInfo BuilderOf<SurveySystemBuilder>();
