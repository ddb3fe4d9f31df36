#pragma once

#include <functional>
#include <string>

#include "analytics/Analytics.h"
#include "platform/TrackingStatus.h"
#include "platform/VersionName.h"
#include "privacy/PlayerConsents.h"
#include "runtime/Stored.h"

class IConfigurationManager;

// The system's own question.
class ITrackingAuthorization {
public:
    virtual ~ITrackingAuthorization() = default;
    virtual void Request(std::function<void()> completed) = 0;
    virtual TrackingAuthorizationStatus GetStatus() const = 0;
};

class AppTracking final : public IPlayerConsent,
                          public ITrackingStatus,
                          public std::enable_shared_from_this<AppTracking> {
public:
    AppTracking(std::shared_ptr<ITrackingAuthorization> authorization, std::string deviceType, VersionName system,
                std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<IAnalytics> analytics)
        : authorization(std::move(authorization)),
          deviceType(std::move(deviceType)),
          system(system),
          configuration(std::move(configuration)),
          analytics(std::move(analytics)) {}

    int GetPriority() const override { return 0; }
    bool ShouldShow() const override;
    // Has the system ask the player. It does so in its own time, and nobody waits for the answer.
    Routine Show() override;

    TrackingAuthorizationStatus GetTrackingAuthorizationStatus() const override { return authorization->GetStatus(); }

private:
    struct State {
        bool IsRequestAllowed = true;
        static void Describe(auto& type) { type.Json("isRequestAllowed", &State::IsRequestAllowed); }
    };
    void Completed();

    std::shared_ptr<ITrackingAuthorization> authorization;
    std::string deviceType;
    VersionName system;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IAnalytics> analytics;
    Stored<State> state{"VantrelModules.AppTracking.AdvertisementIdAccess", "IsMoreRequestsAllowed"};
};
