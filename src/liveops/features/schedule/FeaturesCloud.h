#pragma once

#include <optional>

#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "liveops/features/IFeatureManager.h"

// What the backend plans, as it answered once.
struct SynchronizationData {
    std::vector<std::string> reportedRunningFeatureInstances;  // the running instances that were reported to it
    std::vector<FeatureData> cloudAvailableFeatures, cloudUnavailableFeatures, cloudUpcomingFeatures,
        cloudUnsupportedFeatures;
    std::string cloudError;  // empty when all went well; else the lists tell nothing
};

class IFeaturesCloud {
public:
    virtual ~IFeaturesCloud() = default;
    virtual Routine RefreshFeatures(std::shared_ptr<IFeatureManager> features,
                                    EnumeratorResult<SynchronizationData> result) = 0;
};

class FeaturesCloud final : public IFeaturesCloud {
public:
    FeaturesCloud(std::shared_ptr<RequestFactory> requests, std::shared_ptr<TargetingParametersHandler> targeting)
        : requests(std::move(requests)), targeting(std::move(targeting)) {}
    Routine RefreshFeatures(std::shared_ptr<IFeatureManager> features,
                            EnumeratorResult<SynchronizationData> result) override;

private:
    std::shared_ptr<RequestFactory> requests;
    std::shared_ptr<TargetingParametersHandler> targeting;
};

// Takes a new schedule over.
class IFeaturesObserver {
public:
    virtual ~IFeaturesObserver() = default;
    virtual void OnReceiveFeaturesFromServer(const SynchronizationData& schedule) = 0;
};

// Asks for the schedule at the start of each session. It takes effect as the next map or level loads.
class FeatureSynchronization final : public CloudSynchronizable<SynchronizationData> {
public:
    FeatureSynchronization(std::shared_ptr<IFeaturesCloud> cloud, std::shared_ptr<IFeatureManager> features,
                           std::shared_ptr<IFeaturesObserver> observer)
        : cloud(std::move(cloud)), features(std::move(features)), observer(std::move(observer)) {}

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }
    Routine Synchronize(EnumeratorResult<std::optional<SynchronizationData>> result) override;
    void OnNewData(const SynchronizationData& schedule) override { observer->OnReceiveFeaturesFromServer(schedule); }

private:
    std::shared_ptr<IFeaturesCloud> cloud;
    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<IFeaturesObserver> observer;
};
