#pragma once

#include <filesystem>
#include <memory>

#include "analytics/pipeline/CollectorLoadBalancer.h"
#include "analytics/pipeline/EventsStore.h"

// Keeps events on disk and brings them to a collector, pool by pool, the oldest first. What was accepted is deleted.
class EventsUploader final : public std::enable_shared_from_this<EventsUploader> {
public:
    EventsUploader(std::filesystem::path folder, CollectorLoadBalancer collector)
        : store(std::move(folder)), collector(std::move(collector)) {}

    // Stores the event at once. When the disk can't take it, it tries again in the next frames.
    Routine DoStoreEvent(Json record);
    // Does nothing while another pass is under way. It ends when a collector fails: the next pass asks the next one.
    Routine UploadEvents();

    void ResetCollector() { collector.ResetActiveCollector(); }
    EventsStore& Store() { return store; }

private:
    EventsStore store;
    CollectorLoadBalancer collector;
    bool isUploading = false;
};
