/*
 * Counts logged events by schema, name, version and day, and sends the counts in packages.
 * LogEvent raises a number in counts, saves it and starts Upload if none is running; Upload lets
 * Pack turn counts into waiting packages and sends these one by one from the front. Both counts
 * and waiting are mirrored in local storage, so a restart goes on where the last run stopped.
 * isUploading keeps a second Upload from sending the same front package.
 */
#include "analytics/pipeline/EventCountLogger.h"

#include <algorithm>
#include <charconv>

#include "base/Text.h"
#include "runtime/FiberCtrl.h"
#include "runtime/Random.h"

namespace {

constexpr std::string_view dayFormat = "yyyy-MM-dd";
constexpr int mostDays = 30;

// Rounded down first, so that a fraction of a second can't carry an event into the next day.
std::string DayOf(double timestamp) { return DateTime::FromUnixSeconds(std::floor(timestamp)).Format(dayFormat); }

// Text without leading digits gives 0, since from_chars then leaves the number alone.
int ToInt(std::string_view text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

}  // namespace

// These names shape both the message to the service and the packages in local storage, so a new
// name would also affect packages that are already stored.
void EventCountPackage::Describe(Description<EventCountPackage>& type) {
    type.Json("userId", &EventCountPackage::userId)
        .Json("packageId", &EventCountPackage::packageId)
        .Json("eventDate", &EventCountPackage::eventDate)
        .Json("versionName", &EventCountPackage::versionName)
        .Json("versionCode", &EventCountPackage::versionCode)
        .Json("platform", &EventCountPackage::platform)
        .Json("eventCounts", &EventCountPackage::eventCounts);
}

// counts and waiting are loaded from the two storages, so the storages must stay declared before
// them in the class. The environment is part of the storage names and keeps the counts of
// different environments apart.
EventCountLogger::EventCountLogger(std::string_view environment, CollectorLoadBalancer given,
                                   std::shared_ptr<ISystemInfo> systemInfo, std::shared_ptr<IVantrelDateTime> clock)
    : collector(std::move(given)),
      systemInfo(std::move(systemInfo)),
      clock(std::move(clock)),
      eventsStorage("ECVS_", "CountsStore" + std::string(environment)),
      packagesStorage("ECVS_", "PackagesStore" + std::string(environment)),
      counts(eventsStorage.Load()),
      waiting(packagesStorage.Load()) {
    ForgetOldDays();
}

void EventCountLogger::ForgetOldDays() {
    const DateTime today = clock->UtcNow();
    const auto isOld = [&](std::string_view day) {
        const auto date = DateTime::Parse(day, dayFormat, DateTime::Kind::Utc);
        // Whole days since midnight of that day: 30.9 is cut to 30 and stays, 31.0 goes. A day
        // that can't be parsed goes, too.
        return !date || static_cast<int>((today - *date).TotalDays()) > mostDays;
    };
    const auto forgotten =
        std::erase_if(counts.events, [&](const auto& entry) { return isOld(Text::Split(entry.first, '|').back()); }) +
        std::erase_if(waiting.packages, [&](const EventCountPackage& package) { return isOld(package.eventDate); });
    if (forgotten == 0) return;
    eventsStorage.Save(counts);
    packagesStorage.Save(waiting);
}

void EventCountLogger::LogEvent(std::string_view schemaHash, std::string_view eventName, double timestamp) {
    // A key looks like "hash|even|45|1.2.3|2026-03-05". ForgetOldDays relies on the day being
    // last, and Pack on the order of all five parts.
    ++counts.events[fmt::format("{}|{}|{}|{}|{}", schemaHash, eventName, systemInfo->GetVersionCode(),
                                systemInfo->GetVersionName(), DayOf(timestamp))];
    eventsStorage.Save(counts);
    if (!isUploading && collector.CanSend()) FiberCtrl::Pool().Run(Upload(), true);
}

// Packs what was counted: one package for each day and version of the game.
void EventCountLogger::Pack() {
    for (const auto& [key, count] : counts.events) {
        const auto parts = Text::Split(key, '|');
        // Guards parts[4] below. A key that is skipped here is dropped with the others by the
        // clear at the end.
        if (parts.size() != 5) continue;
        const auto isSameGroup = [&](const EventCountPackage& package) {
            return package.eventDate == parts[4] && package.versionName == parts[3] &&
                   package.versionCode == ToInt(parts[2]);
        };
        // Two event names of the same day and version end up in one package with two counts; the
        // next day opens another package.
        auto package = std::ranges::find_if(waiting.packages, isSameGroup);
        if (package == waiting.packages.end()) {
            package = waiting.packages.insert(package, {.userId = systemInfo->GetDeviceId(),
                                                        .packageId = MakeGuid(),
                                                        .eventDate = std::string(parts[4]),
                                                        .versionName = std::string(parts[3]),
                                                        .versionCode = ToInt(parts[2]),
                                                        .platform = Text::ToUpper(systemInfo->GetDeviceType()),
                                                        .eventCounts = {}});
        }
        package->eventCounts.push_back({std::string(parts[0]), std::string(parts[1]), count});
    }
    counts.events.clear();
    // The packages are saved before the stored counts are deleted, so that at no moment the counts
    // are missing from both.
    packagesStorage.Save(waiting);
    eventsStorage.Delete();
}

Routine EventCountLogger::Upload() {
    isUploading = true;
    // Clears the flag on whichever way the routine ends; if it stayed set, LogEvent would never
    // start another upload.
    co_yield OnExit{[this] { isUploading = false; }};
    for (;;) {
        // Packs only when no package is left, so one that was already offered gets no further
        // counts under its id. What is logged meanwhile stays in counts for a later turn of this
        // loop.
        if (waiting.packages.empty()) Pack();
        if (waiting.packages.empty()) co_return;
        // A package that is sent again has the same id, by which the service knows it. So it must not leave before a
        // program that is killed would find it again.
        co_yield VantrelPlayerPrefs::WaitUntilSaved();
        if (!VantrelPlayerPrefs::CanSave()) co_return;
        EnumeratorResult<CollectorAnswer> answer;
        co_yield collector.Send(JsonSerializer::Encode(waiting.packages.front()), answer);
        if (answer.value.SaysTryAnother()) {
            // After -1001 or -20000 the next collector has its turn; after -10000 the same one is
            // asked again. Either way the package stays in front until a later LogEvent starts a
            // new upload.
            if (answer.value.code != CollectorAnswer::clientConnectionError) collector.FailoverToNextCollector();
            co_return;
        }
        // The service would refuse the same package again, so it is dropped even if it wasn't accepted.
        waiting.packages.erase(waiting.packages.begin());
        packagesStorage.Save(waiting);
    }
}
