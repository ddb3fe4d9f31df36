#pragma once

#include <optional>
#include <string>

#include "analytics/AnalyticsEvent.h"
#include "cloud/sync/abtests/AbTestStore.h"

struct AbTestEvent {
    std::string abTestInstanceId, abTestGroupId, dashboardPublishId;

    AbTestEvent() = default;
    explicit AbTestEvent(const AbTest& test)
        : abTestInstanceId(test.id), abTestGroupId(test.group.id), dashboardPublishId(test.publishId) {}
    explicit AbTestEvent(const AbServerTest& test)
        : abTestInstanceId(test.abTestId), abTestGroupId(test.groupId), dashboardPublishId(test.publishId) {}

    static void Describe(auto& type) {
        type.Parameter("AbTestInstanceId", &AbTestEvent::abTestInstanceId)
            .Parameter("AbTestGroupId", &AbTestEvent::abTestGroupId)
            .Parameter("DashboardPublishId", &AbTestEvent::dashboardPublishId);
    }
};

struct AbTestReceivedEvent : AbTestEvent {
    std::string abTestType;
    std::optional<std::string> assetBundleId, scheduledFeatureId, configId;

    AbTestReceivedEvent() = default;
    explicit AbTestReceivedEvent(const AbTest& test) : AbTestEvent(test), abTestType("client") {}
    explicit AbTestReceivedEvent(const AbServerTest& test)
        : AbTestEvent(test),
          abTestType("server"),
          assetBundleId(test.assetBundle),
          scheduledFeatureId(test.scheduledFeature),
          configId(test.config) {}

    static void Describe(auto& type) {
        type.template Extends<AbTestEvent>().With(AnalyticsEvent{"abTestReceived"});
        type.Parameter("AbTestType", &AbTestReceivedEvent::abTestType)
            .Parameter("AssetBundleId", &AbTestReceivedEvent::assetBundleId);
        type.Parameter("ScheduledFeatureId", &AbTestReceivedEvent::scheduledFeatureId)
            .Parameter("ConfigId", &AbTestReceivedEvent::configId);
    }
};

struct AbTestActivatedEvent : AbTestEvent {
    using AbTestEvent::AbTestEvent;
    static void Describe(auto& type) { type.template Extends<AbTestEvent>().With(AnalyticsEvent{"abTestActivated"}); }
};

struct AbTestDeactivatedEvent : AbTestEvent {
    std::string deactivationReason;

    AbTestDeactivatedEvent() = default;
    AbTestDeactivatedEvent(const AbTest& test, std::string reason)
        : AbTestEvent(test), deactivationReason(std::move(reason)) {}
    static void Describe(auto& type) {
        type.template Extends<AbTestEvent>().With(AnalyticsEvent{"abTestDeactivated"});
        type.Parameter("DeactivationReason", &AbTestDeactivatedEvent::deactivationReason);
    }
};

struct AbTestGroupChangedEvent : AbTestEvent {
    std::string abTestGroupIdPrevious;

    AbTestGroupChangedEvent() = default;
    template <class Test>
    AbTestGroupChangedEvent(const Test& test, std::string previousGroup)
        : AbTestEvent(test), abTestGroupIdPrevious(std::move(previousGroup)) {}
    static void Describe(auto& type) {
        type.template Extends<AbTestEvent>().With(AnalyticsEvent{"abTestGroupChanged"});
        type.Parameter("AbTestGroupIdPrevious", &AbTestGroupChangedEvent::abTestGroupIdPrevious);
    }
};

struct AbTestConversionEvent : AbTestEvent {
    std::string abTestConversionDescription;

    AbTestConversionEvent() = default;
    AbTestConversionEvent(const AbTest& test, std::string description)
        : AbTestEvent(test), abTestConversionDescription(std::move(description)) {}
    static void Describe(auto& type) {
        type.template Extends<AbTestEvent>().With(AnalyticsEvent{"abTestConversion"});
        type.Parameter("AbTestConversionDescription", &AbTestConversionEvent::abTestConversionDescription);
    }
};
