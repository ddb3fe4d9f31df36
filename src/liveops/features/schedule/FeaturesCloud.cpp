#include "liveops/features/schedule/FeaturesCloud.h"

#include "cloud/client/ContentRecords.h"
#include "liveops/features/FeatureTypeHandler.h"

namespace {

std::vector<FeatureData> ToFeatures(const std::optional<std::vector<FeatureDTO>>& received) {
    std::vector<FeatureData> features;
    if (!received) return features;
    for (const FeatureDTO& feature : *received) {
        features.push_back({.Id = feature.id,
                            .Type = feature.type,
                            .StartUnixTime = feature.startAt,
                            .EndUnixTime = feature.endAt,
                            .MaxDuration = feature.maxDuration,
                            .MinDuration = feature.minDuration,
                            .MetaData = feature.meta.AsTable() ? feature.meta : Json(JsonTable()),
                            .MetaVersion = feature.metaVersion});
    }
    return features;
}

}  // namespace

Routine FeaturesCloud::RefreshFeatures(std::shared_ptr<IFeatureManager> features,
                                       EnumeratorResult<SynchronizationData> result) {
    FeaturesGetParameters parameters;
    for (const auto& handler : features->GetAllFeatureHandlers())
        parameters.acceptedVersions[std::string(handler->FeatureType())] = handler->MetaDataVersion();
    for (const FeatureInstance& instance : features->GetAllActivatedFeaturesUnfiltered())
        parameters.running.push_back(instance->Id());
    parameters.targetingParameters = targeting->GetTargetingParameters();
    result.value.reportedRunningFeatureInstances = parameters.running;

    const auto request = requests->Make(CreateFeaturesGetRequest, parameters, RequestPriority::Default);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    if (!response.WasSuccessful()) {
        result.value.cloudError = "Failed to get upcoming features: " + response.GetErrorInfo();
        co_return;
    }
    const FeaturesGetResult& answer = response.GetResult();
    // Taken for an empty schedule, it would end all that runs.
    if (!answer.available && !answer.upcoming && !answer.unavailable && !answer.unsupported) {
        result.value.cloudError = "The answer holds no schedule";
        co_return;
    }
    result.value.cloudAvailableFeatures = ToFeatures(answer.available);
    result.value.cloudUpcomingFeatures = ToFeatures(answer.upcoming);
    result.value.cloudUnavailableFeatures = ToFeatures(answer.unavailable);
    result.value.cloudUnsupportedFeatures = ToFeatures(answer.unsupported);
}

Routine FeatureSynchronization::Synchronize(EnumeratorResult<std::optional<SynchronizationData>> result) {
    EnumeratorResult<SynchronizationData> schedule;
    co_yield cloud->RefreshFeatures(features, schedule);
    if (schedule.value.cloudError.empty()) result.value = std::move(schedule.value);
}
