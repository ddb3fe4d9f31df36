#include "privacy/tracking/AppTracking.h"

#include "analytics/BasicEvent.h"
#include "base/Enumeration.h"
#include "boot/BuilderOf.h"
#include "privacy/AppTrackingSystemBuilder.h"
#include "runtime/VantrelLogger.h"

namespace {

struct AppTrackingConfig {
    std::string EnableFromIOSVersion;  // the first version whose players are asked; empty when nobody is
    static void Describe(auto& type) {
        type.With(ConfigProvider{"AppTracking"}).Json("EnableFromIOSVersion", &AppTrackingConfig::EnableFromIOSVersion);
    }
};

struct TrackingAuthorizationCompletedEvent : BasicEvent {
    std::string status;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"trackingAuthorizationCompleted"});
        type.Parameter("TrackingAuthorizationStatus", &TrackingAuthorizationCompletedEvent::status);
    }
};

class NoTrackingAuthorization final : public ITrackingAuthorization {
public:
    void Request(std::function<void()>) override {}
    TrackingAuthorizationStatus GetStatus() const override { return TrackingAuthorizationStatus::NotSupported; }
};

}  // namespace

bool AppTracking::ShouldShow() const {
    const std::string first = configuration->GetConfig<AppTrackingConfig>()->EnableFromIOSVersion;
    return deviceType == "iOS" && !first.empty() && system >= VersionName(first) && state->IsRequestAllowed;
}

Routine AppTracking::Show() {
    authorization->Request([self = weak_from_this()] {
        if (const auto tracking = self.lock()) tracking->Completed();
    });
    co_return;
}

void AppTracking::Completed() {
    const TrackingAuthorizationStatus status = authorization->GetStatus();
    if (status < TrackingAuthorizationStatus::Restricted) {  // the player has put the question off, and is asked again
        VantrelLogger::Info(
            "AppTracking", [&] { return fmt::format("TrackingAuthorizationStatus={} is not valid.", NameOf(status)); });
        return;
    }
    state.Set({.IsRequestAllowed = false});
    TrackingAuthorizationCompletedEvent event;
    event.status = NameOf(status);
    analytics->LogEvent(event);
    onStatusChanged.Raise(status);
}

AppTrackingSystem AppTrackingSystemBuilder::Build() {
    const auto& [analytics, systemInfo, configuration, consents] = needed;
    const auto tracking =
        std::make_shared<AppTracking>(std::make_shared<NoTrackingAuthorization>(), systemInfo->GetDeviceType(),
                                      systemInfo->GetOperatingSystemVersion(), configuration, analytics);
    consents->AddConsent(tracking);
    return {tracking};
}
template BuilderInfo BuilderOf<AppTrackingSystemBuilder>();
