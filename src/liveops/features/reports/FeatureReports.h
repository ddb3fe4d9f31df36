#pragma once

#include <exception>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "analytics/ClientErrorEvent.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "runtime/Stored.h"

// The instances that this device has already reported as received. The oldest ones are forgotten.
struct FeatureReceivedEventLoggingState {
    static constexpr std::size_t MAX_ENTRIES = 100;
    std::vector<std::string> LoggedFeatures;
    static void Describe(auto& type) { type.Json("LoggedFeatures", &FeatureReceivedEventLoggingState::LoggedFeatures); }
};
// What this device has told last of each instance.
struct FeatureAvailabilityPersistableState {
    std::map<std::string, bool> Availability;
    static void Describe(auto& type) {
        type.Json("FeatureAvailability", &FeatureAvailabilityPersistableState::Availability);
    }
};

// Tells those who plan features how they fare, and what goes wrong.
class FeatureReports {
public:
    explicit FeatureReports(std::shared_ptr<IAnalytics> analytics) : analytics(std::move(analytics)) {}

    // Reports each instance once, until it disappears from the schedule.
    void Received(const std::vector<FeatureData>& available, const std::vector<FeatureData>& all);
    // Reports whether a feature is available, if that has changed.
    void Available(const FeatureData& feature, bool isAvailable, bool hasAssets, bool isVersionCompatible);
    // Forgets what was told of instances that have ended, or that nobody knows any more.
    void KeepAvailabilityOf(const std::vector<std::string>& ids);

    void Started(const FeatureData& feature);
    void StartedFromMerge(const FeatureData& feature);
    void Ended(const FeatureData& feature);
    void EndedFromMerge(const FeatureData& feature);
    void RemovedFromDashboard(const FeatureData& feature);

    void FixedIncompatibleDataTypes(const FeatureTypeData& data, const std::string& expected);
    void Error(ClientErrorEvent event) { analytics->LogEvent(std::move(event)); }
    // Reports an error together with the handler's class and the exception.
    void Error(std::string name, const IFeatureTypeHandler& handler, const std::exception& error,
               std::optional<std::string> data1 = {}, std::optional<std::string> data2 = {});

private:
    std::shared_ptr<IAnalytics> analytics;
    Stored<FeatureReceivedEventLoggingState> received{"FeatureManager", "ReceivedFeatureEvents"};
    Stored<FeatureAvailabilityPersistableState> availability{"FeatureAvailabilityModel", "PersistedState"};
};
