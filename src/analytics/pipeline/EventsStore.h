#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/Json.h"
#include "runtime/Routine.h"

// A file of events. It grows, is read whole and deleted whole.
struct EventsPool {
    std::filesystem::path file;
    bool isLocked = false;  // while it is being sent
    // It has been offered, or may have been by an earlier run. Perhaps it has arrived although no answer came: then the
    // same content is known when it comes again, and so it must stay as it is.
    bool isComplete = false;
};

// The events that wait for being sent, in a folder of pools. The newest one takes further events until it is large
// enough or offered; of too many the oldest one goes.
class EventsStore {
public:
    explicit EventsStore(std::filesystem::path folder, std::size_t maxPools = 1000);

    // False when the disk doesn't take it; then everything is as it was before.
    bool AddEvent(const Json& event);
    // Looks again at what is in the folder, and forgets every lock.
    void Reload();

    // For whoever sends them: the oldest pool that nobody has yet, its events (an empty text when the file can't be
    // read), and what became of it.
    std::shared_ptr<EventsPool> LockNextReadableEventsPool();
    static Routine ReadEvents(std::shared_ptr<EventsPool> pool, EnumeratorResult<std::string> jsonList);
    void UnlockPool(EventsPool& pool) { pool.isLocked = false; }
    void RemovePool(const std::shared_ptr<EventsPool>& pool);

    const std::vector<std::shared_ptr<EventsPool>>& Pools() const { return pools; }

    // The events of a pool as a JSON list. One that was cut off while it was written is left out.
    static std::string ConvertToJsonList(std::string_view content);

private:
    void AddPool();
    bool HasOpenPool() const;
    void Repair(const EventsPool& pool);

    std::filesystem::path folder;
    std::size_t maxPools;
    std::vector<std::shared_ptr<EventsPool>> pools;  // the oldest first
};
