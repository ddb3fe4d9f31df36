#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "analytics/pipeline/CollectorLoadBalancer.h"
#include "runtime/DateHelper.h"
#include "runtime/LocalStorage.h"

struct EventCount {
    std::string eventSchemaHash, eventName;
    int count = 0;
    static void Describe(auto& type) {
        type.Json("eventSchemaHash", &EventCount::eventSchemaHash)
            .Json("eventName", &EventCount::eventName)
            .Json("eventCount", &EventCount::count);
    }
};

// The events of one day and one version of the game.
struct EventCountPackage {
    std::string userId, packageId, eventDate, versionName;
    int versionCode = 0;
    std::string platform;
    std::vector<EventCount> eventCounts;
    static void Describe(Description<EventCountPackage>& type);
};

// Tells the service how many events of each kind there were, so that it can see what got lost on its way. It counts
// what was logged, not what was sent.
class EventCountLogger final : public std::enable_shared_from_this<EventCountLogger> {
public:
    EventCountLogger(std::string_view environment, CollectorLoadBalancer collector,
                     std::shared_ptr<ISystemInfo> systemInfo, std::shared_ptr<IVantrelDateTime> clock);

    void LogEvent(std::string_view schemaHash, std::string_view eventName, double timestamp);
    void ResetCollector() { collector.ResetActiveCollector(); }

private:
    // By what is counted together: "hash|gameStarted|1|1.0.0|2024-03-05".
    struct StoredEvents {
        std::map<std::string, int> events;
        static void Describe(auto& type) { type.Json("Events", &StoredEvents::events); }
    };
    struct StoredPackages {
        std::vector<EventCountPackage> packages;
        static void Describe(auto& type) { type.Json("Packages", &StoredPackages::packages); }
    };

    void ForgetOldDays();
    void Pack();
    Routine Upload();

    CollectorLoadBalancer collector;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IVantrelDateTime> clock;
    LocalStorageJSONObject<StoredEvents> eventsStorage;
    LocalStorageJSONObject<StoredPackages> packagesStorage;
    StoredEvents counts;
    StoredPackages waiting;
    bool isUploading = false;
};
