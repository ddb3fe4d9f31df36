#include "liveops/features/reports/FeatureReports.h"

#include <algorithm>

#include "analytics/BasicEvent.h"
#include "base/Lists.h"
#include "base/TypeName.h"

namespace {

struct FeatureEventBase : BasicEvent {
    std::optional<std::string> featureType, featureInstanceId;
    std::optional<bool> isLocal;

    FeatureEventBase() = default;
    explicit FeatureEventBase(const FeatureData& feature) : featureType(feature.Type), featureInstanceId(feature.Id) {
        if (feature.MetaData.AsTable()) isLocal = feature.IsLocal();
    }
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .Parameter("FeatureType", &FeatureEventBase::featureType)
            .Parameter("FeatureInstanceId", &FeatureEventBase::featureInstanceId)
            .Parameter("IsLocal", &FeatureEventBase::isLocal);
    }
};

struct FeatureReceivedEvent final : FeatureEventBase {
    using FeatureEventBase::FeatureEventBase;
    std::optional<std::string> startDate;
    static void Describe(auto& type) {
        type.template Extends<FeatureEventBase>()
            .With(AnalyticsEvent{"featureReceived"})
            .Parameter("StartDate", &FeatureReceivedEvent::startDate);
    }
};
struct FeatureUnAvailableEvent final : FeatureEventBase {
    using FeatureEventBase::FeatureEventBase;
    std::string reason;
    static void Describe(auto& type) {
        type.template Extends<FeatureEventBase>()
            .With(AnalyticsEvent{"featureUnavailable"})
            .Parameter("Reason", &FeatureUnAvailableEvent::reason);
    }
};

// The names of events without parameters of their own.
constexpr char availableName[] = "featureAvailable", featureStartedName[] = "featureStarted",
               endedName[] = "featureEnded", startedFromMergeName[] = "featureStartedFromMerge",
               endedFromMergeName[] = "featureEndedFromMerge", removedName[] = "featureRemovedFromDashboard";
template <const char* name>
struct FeatureEvent final : FeatureEventBase {
    using FeatureEventBase::FeatureEventBase;
    static void Describe(auto& type) { type.template Extends<FeatureEventBase>().With(AnalyticsEvent{name}); }
};

struct FeatureDisappearedEvent final : BasicEvent {
    std::string featureInstanceId;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .With(AnalyticsEvent{"featureDisappeared"})
            .Parameter("FeatureInstanceId", &FeatureDisappearedEvent::featureInstanceId);
    }
};

struct ErrorReportingFixedIncompatibleFeatureDataTypes final : BasicEvent {
    std::string featureTypeData, currentData, expectedData;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .With(AnalyticsEvent{"errorReportingFixedIncompatibleFeatureDataTypes"})
            .Parameter("FeatureTypeData", &ErrorReportingFixedIncompatibleFeatureDataTypes::featureTypeData)
            .Parameter("CurrentData", &ErrorReportingFixedIncompatibleFeatureDataTypes::currentData)
            .Parameter("ExpectedData", &ErrorReportingFixedIncompatibleFeatureDataTypes::expectedData);
    }
};

std::string ReasonOf(bool hasAssets, bool isVersionCompatible) {
    if (hasAssets && isVersionCompatible) return "other";
    std::string reason = hasAssets ? "" : "assetsNotAvailable";
    if (!isVersionCompatible) reason += hasAssets ? "metaDataVersionIncompatible" : ",metaDataVersionIncompatible";
    return reason;
}

}  // namespace

void FeatureReports::Received(const std::vector<FeatureData>& available, const std::vector<FeatureData>& all) {
    auto& logged = received->LoggedFeatures;
    const auto before = logged;
    for (const FeatureData& feature : available) {
        if (Contains(logged, feature.Id)) continue;
        logged.push_back(feature.Id);
        if (logged.size() > FeatureReceivedEventLoggingState::MAX_ENTRIES) logged.erase(logged.begin());
        FeatureReceivedEvent event(feature);
        event.startDate = DateTime::FromUnixSeconds(feature.StartUnixTime).Format("MM/dd/yyyy HH:mm:ss");
        analytics->LogEvent(std::move(event));
    }
    std::erase_if(logged, [&](const std::string& id) {
        if (Contains(all, id, &FeatureData::Id)) return false;
        FeatureDisappearedEvent event;
        event.featureInstanceId = id;
        analytics->LogEvent(std::move(event));
        return true;
    });
    if (logged != before) received.Save();
}

void FeatureReports::Available(const FeatureData& feature, bool isAvailable, bool hasAssets, bool isVersionCompatible) {
    const auto [entry, isNew] = availability->Availability.try_emplace(feature.Id, isAvailable);
    if (!isNew && entry->second == isAvailable) return;
    entry->second = isAvailable;
    availability.Save();
    if (isAvailable) {
        analytics->LogEvent(FeatureEvent<availableName>(feature));
    } else {
        FeatureUnAvailableEvent event(feature);
        event.reason = ReasonOf(hasAssets, isVersionCompatible);
        analytics->LogEvent(std::move(event));
    }
}

void FeatureReports::KeepAvailabilityOf(const std::vector<std::string>& ids) {
    if (std::erase_if(availability->Availability, [&](const auto& entry) { return !Contains(ids, entry.first); }) > 0)
        availability.Save();
}

void FeatureReports::Started(const FeatureData& feature) {
    analytics->LogEvent(FeatureEvent<featureStartedName>(feature));
}
void FeatureReports::StartedFromMerge(const FeatureData& feature) {
    analytics->LogEvent(FeatureEvent<startedFromMergeName>(feature));
}
void FeatureReports::Ended(const FeatureData& feature) { analytics->LogEvent(FeatureEvent<endedName>(feature)); }
void FeatureReports::EndedFromMerge(const FeatureData& feature) {
    analytics->LogEvent(FeatureEvent<endedFromMergeName>(feature));
}
void FeatureReports::RemovedFromDashboard(const FeatureData& feature) {
    analytics->LogEvent(FeatureEvent<removedName>(feature));
}

void FeatureReports::FixedIncompatibleDataTypes(const FeatureTypeData& data, const std::string& expected) {
    ErrorReportingFixedIncompatibleFeatureDataTypes event;
    event.featureTypeData = JsonSerializer::Encode(data);
    event.currentData = data.CustomDataTypeAsString();
    event.expectedData = expected;
    analytics->LogEvent(std::move(event));
}

void FeatureReports::Error(std::string name, const IFeatureTypeHandler& handler, const std::exception& error,
                           std::optional<std::string> data1, std::optional<std::string> data2) {
    ClientErrorEvent event =
        ClientErrorEvent::Here(std::move(name), TypeName(typeid(handler)), std::move(data1), std::move(data2));
    event.exception = error.what();
    analytics->LogEvent(std::move(event));
}
