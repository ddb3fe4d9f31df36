#include "liveops/surveys/SurveyPopup.h"

#include "boot/BuilderOf.h"
#include "liveops/surveys/SurveySystemBuilder.h"
#include "platform/MapPopup.h"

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

namespace {

// Shows one survey after another on the map, each once. One without questions is skipped, so that it doesn't hold up
// the others.
std::shared_ptr<IMapPopup> MakeSurveyPopup(const std::shared_ptr<SurveyManager>& surveys,
                                           const std::shared_ptr<IFeatureManager>& features,
                                           const std::shared_ptr<SurveyNormalFeatureTypeHandler>& handler) {
    return std::make_shared<MapPopup>("SurveyNormalPopup", [=](int, MapPopupFlow& flow) {
        for (const FeatureInstance& instance : features->GetActivatedFeatures(*handler)) {
            const auto survey = handler->GetMetaData(instance->GetFeatureData());
            if (!survey || !survey->HasQuestions() || !features->IsOn(*handler, instance)) continue;
            // The settings may be merged with another device's while the survey is shown, which replaces the instance
            // by another object. So it is looked up again.
            const auto end = [=, id = instance->Id()] {
                if (auto current = features->GetActivatedFeature(*handler, id))
                    features->DeactivateFeature(*handler, std::move(current));
            };
            return flow.AddPopup(surveys->StartSurvey(instance->Id(), *survey, end));
        }
    });
}

}  // namespace

SurveySystem SurveySystemBuilder::Build() {
    const auto& [features, analytics, inventory, popups] = needed;
    const auto surveys = std::make_shared<SurveyNormalFeatureTypeHandler>(features);
    features->RegisterFeatureHandler(surveys);
    popups->RegisterPopupObject(
        MakeSurveyPopup(std::make_shared<SurveyManager>(analytics, inventory), features, surveys));
    return {surveys};
}
template BuilderInfo BuilderOf<SurveySystemBuilder>();
