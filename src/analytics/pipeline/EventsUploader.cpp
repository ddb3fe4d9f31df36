#include "analytics/pipeline/EventsUploader.h"

#include "base/Log.h"

Routine EventsUploader::DoStoreEvent(Json record) {
    constexpr int mostAttempts = 10;
    for (int attempt = 1; !store.AddEvent(record); ++attempt) {
        if (attempt == mostAttempts) {
            Log::Error("an event is lost, since the disk doesn't take it");
            co_return;
        }
        while (isUploading) co_yield NextFrame{};
        store.Reload();
        co_yield NextFrame{};
    }
}

Routine EventsUploader::UploadEvents() {
    if (isUploading || !collector.CanSend()) co_return;
    isUploading = true;
    co_yield OnExit{[this] { isUploading = false; }};
    while (const auto pool = store.LockNextReadableEventsPool()) {
        EnumeratorResult<std::string> events;
        co_yield EventsStore::ReadEvents(pool, events);
        if (events.value == "[]") store.RemovePool(pool);
        if (events.value.size() <= 2) continue;  // nothing in it, or it can't be read now

        EnumeratorResult<CollectorAnswer> answer;
        co_yield collector.Send("{\"eventList\":" + events.value + "}", answer);
        if (answer.value.SaysTryAnother()) {
            collector.FailoverToNextCollector();
            store.UnlockPool(*pool);
            co_return;
        }
        // A pool that was refused for another reason stays locked, and is offered again after a restart.
        if (answer.value.code == CollectorAnswer::accepted) store.RemovePool(pool);
    }
}
