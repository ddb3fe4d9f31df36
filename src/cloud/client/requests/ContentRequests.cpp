#include "cloud/client/ContentRecords.h"
#include "cloud/client/RequestFactory.h"

using enum AuthenticationMode;

RequestFor<AbTestsGetResult> RequestFactory::CreateAbTestsGetRequest(AbTestsGetParameters body,
                                                                     RequestPriority priority) const {
    return MakeForDevice<AbTestsGetResult>("/game/v1/ab-tests/get", Device, body, priority);
}

RequestFor<AbTestsInfoResult> RequestFactory::CreateAbTestsInfoRequest(AbTestsGetInfoParameters body,
                                                                       RequestPriority priority) const {
    return MakeForDevice<AbTestsInfoResult>("/game/v1/ab-tests/info", Device, body, priority);
}

RequestFor<AssetBundlesGetResult> RequestFactory::CreateAssetBundlesGetRequest(AssetBundlesGetParameters body,
                                                                               RequestPriority priority) const {
    return MakeForDevice<AssetBundlesGetResult>("/game/v1/asset-bundles/get", Device, body, priority);
}

RequestFor<EngagementRewardClaimResult> RequestFactory::CreateEngagementRewardClaimRequest(
    EngagementRewardClaimParameters body, RequestPriority priority) const {
    return Make<EngagementRewardClaimResult>("/game/v1/engagement-reward/claim", Device, body, priority);
}

RequestFor<EngagementRewardGetResult> RequestFactory::CreateEngagementRewardGetRequest(
    EngagementRewardGetParameters body, RequestPriority priority) const {
    return Make<EngagementRewardGetResult>("/game/v1/engagement-reward/get", Device, body, priority);
}

RequestFor<FeaturesGetResult> RequestFactory::CreateFeaturesGetRequest(FeaturesGetParameters body,
                                                                       RequestPriority priority) const {
    return MakeForDevice<FeaturesGetResult>("/game/v1/features/get", Device, body, priority);
}

RequestFor<LevelRatingGetResult> RequestFactory::CreateLevelRatingGetRequest(LevelRatingGetParameters body,
                                                                             RequestPriority priority) const {
    return MakeForDevice<LevelRatingGetResult>("/game/v1/level-rating/get", Device, body, priority);
}

RequestFor<ConfigurationGetResult> RequestFactory::CreateConfigurationGetRequest(ConfigurationGetParameters body,
                                                                                 RequestPriority priority) const {
    return MakeForDevice<ConfigurationGetResult>("/game/v3/configuration/get", Device, body, priority);
}

RequestFor<ScheduledFeaturesGetResult> RequestFactory::CreateScheduledFeaturesGetRequest(
    ScheduledFeaturesGetParameters body, RequestPriority priority) const {
    return MakeForDevice<ScheduledFeaturesGetResult>("/game/v3/scheduled-features/get", Device, body, priority);
}
