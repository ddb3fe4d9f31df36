/*
 * Keeps events as JSON objects, each followed by a comma, in numbered files. AddEvent appends to
 * the newest pool or opens another one; a sender locks the oldest free pool, reads it with
 * ReadEvents and then unlocks or removes it. The vector pools mirrors the folder and stays sorted
 * by number, which Repair, AddPool and the locking rely on. Reload builds it anew from the disk.
 */
#include "analytics/pipeline/EventsStore.h"

#include <algorithm>
#include <charconv>
#include <fstream>

#include "base/Log.h"
#include "runtime/DateHelper.h"
#include "runtime/Files.h"

namespace {

// Checked before an event is written, so a pool may grow beyond it: one of 15990 bytes still takes
// 500 more, and the next event opens a new pool.
constexpr std::uintmax_t largeEnough = 16000;  // bytes
constexpr std::size_t readPerFrame = 1024;
constexpr std::string_view batchExtension = ".rawevents";

// A file that doesn't exist yet counts as empty. AddPool creates no file, so a new pool depends on
// this to be open.
std::uintmax_t SizeOf(const std::filesystem::path& file) {
    std::error_code error;
    const auto size = std::filesystem::file_size(file, error);
    return error ? 0 : size;
}

// Pools are named by the moment at which they were made, in ticks since 1601.
std::int64_t NameOfNow() { return (DateTime::UtcNow() - DateTime::Of(1601, 1, 1)).ticks; }
// Compared as numbers, since as text "12" would come before "9". A name without leading digits
// counts as 0, the oldest.
std::int64_t NumberOf(const std::shared_ptr<EventsPool>& pool) {
    const std::string name = pool->file.stem();
    std::int64_t number = 0;
    std::from_chars(name.data(), name.data() + name.size(), number);
    return number;
}

// The length of all events that are there completely, with their commas.
std::size_t SoundLength(std::string_view content) {
    while (!content.empty()) {
        // A "}," can also stand inside a text, so only parsing shows whether an event ends here.
        // For {"text":"a},{b"},{"text":"a},{ the first cut fails to parse, and the second leaves
        // the 17 characters of the first event.
        if (content.ends_with("},") &&
            Json::Parse("[" + std::string(content.substr(0, content.size() - 1)) + "]").AsList())
            return content.size();
        // The last character is left out of the search, or the same "}," would be found again and
        // the loop wouldn't end.
        const auto end = content.substr(0, content.size() - 1).rfind("},");
        content = content.substr(0, end == std::string_view::npos ? 0 : end + 2);
    }
    return 0;
}

}  // namespace

EventsStore::EventsStore(std::filesystem::path given, std::size_t maxPools)
    : folder(std::move(given)), maxPools(maxPools) {
    Reload();
}

void EventsStore::Reload() {
    // New pool objects replace the old ones, so a pool that a sender still holds is no longer in
    // the list. That is why EventsUploader waits for its upload to end before it reloads.
    pools.clear();
    for (const auto& file : Files::List(folder, "*" + std::string(batchExtension))) {
        if (SizeOf(file) > 0)
            pools.push_back(std::make_shared<EventsPool>(EventsPool{.file = file, .isComplete = true}));
        else
            Files::Delete(file);
    }
    // Must come before the repair, which takes the last pool for the newest.
    std::ranges::stable_sort(pools, {}, NumberOf);
    if (!pools.empty()) Repair(*pools.back());
}

// Only the newest pool can have been cut off, when the program was killed.
void EventsStore::Repair(const EventsPool& pool) {
    const std::optional<std::string> content = Files::Read(pool.file);
    if (!content || content->ends_with("},")) return;
    Log::Warning("'{}' was cut off; its last event is lost", pool.file.string());
    Files::Write(pool.file, std::string_view(*content).substr(0, SoundLength(*content)));
}

void EventsStore::AddPool() {
    std::int64_t name = NameOfNow();
    // Keeps the numbers rising when the clock was set back or hasn't moved: with 500 as the newest
    // and 480 now, the name is 501.
    if (!pools.empty()) name = std::max(name, NumberOf(pools.back()) + 1);
    pools.push_back(
        std::make_shared<EventsPool>(EventsPool{folder / (std::to_string(name) + std::string(batchExtension))}));
    // Passes a copy of the pointer, because RemovePool erases from the vector and a reference to
    // its front element would change meanwhile.
    if (pools.size() > maxPools) RemovePool(std::shared_ptr(pools.front()));
}

bool EventsStore::HasOpenPool() const {
    return !pools.empty() && !pools.back()->isComplete && SizeOf(pools.back()->file) <= largeEnough;
}

bool EventsStore::AddEvent(const Json& event) {
    if (!HasOpenPool()) AddPool();
    const auto pool = pools.back();
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    // Measured before writing; a failed write is cut back to this length.
    const std::uintmax_t length = SizeOf(pool->file);
    std::ofstream stream(pool->file, std::ios::app | std::ios::binary);
    // The flush belongs to the condition, since a full disk may show only when the buffer is
    // written out.
    if (stream << event.Write() << ',' << std::flush) return true;

    Log::Warning("'{}' can't take an event", pool->file.string());
    // Closed before the cut, so that nothing left in the buffer is written after it.
    stream.close();
    // Half an event would hide those that follow it.
    std::filesystem::resize_file(pool->file, length, error);
    if (error) pool->isComplete = true;
    // A pool that held nothing before goes again, along with its entry in the list.
    if (length == 0) RemovePool(pool);
    return false;
}

std::shared_ptr<EventsPool> EventsStore::LockNextReadableEventsPool() {
    // The first match is the oldest. It is also marked complete, and UnlockPool leaves that mark,
    // so new events go elsewhere.
    const auto found = std::ranges::find(pools, false, &EventsPool::isLocked);
    if (found == pools.end()) return nullptr;
    (*found)->isLocked = (*found)->isComplete = true;
    return *found;
}

Routine EventsStore::ReadEvents(std::shared_ptr<EventsPool> pool, EnumeratorResult<std::string> jsonList) {
    std::ifstream stream(pool->file, std::ios::binary);
    // The result then stays empty, unlike the "[]" of a file without events. EventsUploader
    // removes the pool for "[]" but only skips it for the empty text.
    if (!stream) co_return;
    std::string content, part(readPerFrame, '\0');
    // The last, short read sets the fail state although it delivers bytes, so the count decides:
    // 2500 bytes come as 1024, 1024, 452 and then 0.
    while (stream.read(part.data(), static_cast<std::streamsize>(part.size())), stream.gcount() > 0) {
        content.append(part, 0, static_cast<std::size_t>(stream.gcount()));
        co_yield NextFrame{};
    }
    jsonList.value = ConvertToJsonList(content);
}

void EventsStore::RemovePool(const std::shared_ptr<EventsPool>& pool) {
    Files::Delete(pool->file);
    std::erase(pools, pool);
}

std::string EventsStore::ConvertToJsonList(std::string_view content) {
    const std::size_t length = SoundLength(content);
    // Drops the last comma: the 16 characters {"n":1},{"n":2}, become [{"n":1},{"n":2}].
    return "[" + std::string(content.substr(0, length > 0 ? length - 1 : 0)) + "]";
}
