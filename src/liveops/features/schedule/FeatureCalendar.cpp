#include "liveops/features/schedule/FeatureCalendar.h"

#include <algorithm>

#include "base/DateTime.h"
#include "base/Lists.h"
#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "runtime/JsonSerializer.h"
#include "runtime/UnknownKeys.h"

namespace {

enum class Weekday : int { Monday, Tuesday, Wednesday, Thursday, Friday, Saturday, Sunday };

// An event as the backend describes it, with a rhythm in place of its id and its dates.
struct CalendarEntry : FeatureData {
    int everyWeeks = 1, inWeek = 1;  // in the second of every three weeks
    Weekday from = Weekday::Monday;
    int days = 1;

    static void Describe(auto& type) {
        type.template Extends<FeatureData>()
            .Json("everyWeeks", &CalendarEntry::everyWeeks)
            .Json("inWeek", &CalendarEntry::inWeek);
        type.Json("from", &CalendarEntry::from).Json("days", &CalendarEntry::days);
    }
};

// Gives the event the dates of its last beginning, in UTC, and an id that all devices make from them.
FeatureData Plan(CalendarEntry entry, std::int64_t now) {
    constexpr std::int64_t day = 24 * 60 * 60, firstMonday = 4 * day;  // 1970 began on a Thursday
    const std::int64_t rhythm = std::max(entry.everyWeeks, 1) * 7 * day;
    const std::int64_t first = firstMonday + ((entry.inWeek - 1) * 7 + static_cast<int>(entry.from)) * day;
    entry.StartUnixTime = now - (now - first) % rhythm;
    entry.EndUnixTime = entry.StartUnixTime + entry.days * day;
    entry.Id = entry.Type + DateTime::FromUnixSeconds(entry.StartUnixTime).Format("'-'yyyy-MM-dd");
    if (const JsonTable* settings = entry.MetaData.AsTable()) {
        for (const auto& [key, value] : JsonTable(*settings)) {
            if (value == Json("{id}")) entry.MetaData.Set(key, entry.Id);
        }
    }
    return entry;
}

}  // namespace

Routine FeatureCalendar::RefreshFeatures(std::shared_ptr<IFeatureManager> features,
                                         EnumeratorResult<SynchronizationData> result) {
    const std::int64_t now = features->ServerTime();
    const Json calendar = Json::Parse(Resources::LoadBytes("Configuration/calendar.json").value_or("[]"));
    auto& events = result.value.cloudAvailableFeatures;
    for (const Json& written : calendar.AsList() ? *calendar.AsList() : Json::List()) {
        ReportUnknownKeys(TypeOf<CalendarEntry>(), written, "calendar.json");
        auto entry = JsonSerializer::HashtableToObject<CalendarEntry>(written);
        if (!entry) continue;
        FeatureData event = Plan(std::move(*entry), now);
        if (!Contains(features->GetAllFeatureHandlers(), event.Type,
                      [](const auto& one) { return one->FeatureType(); }))
            Log::Warning("no events have the type '{}' of calendar.json", event.Type);
        if (now < event.EndUnixTime && !Contains(events, event.Type, &FeatureData::Type))
            events.push_back(std::move(event));
    }
    co_return;
}
