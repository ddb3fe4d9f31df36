// Live features, by the schedule in the peer's folder: `features.json`, a list of entries as the game reads them, but
// with "startsIn" and "endsIn", in seconds from the start of the peer, in place of the dates. "isWithdrawn" takes one
// back.
#include <set>

#include "base/DidYouMean.h"
#include "base/Log.h"
#include "peer/Services.h"

namespace {

// Tells the author of the schedule that the game doesn't know this type, once for each type.
void TellThatNobodyKnows(const std::string& type, const Json& acceptedVersions) {
    static std::set<std::string> told;
    if (!told.insert(type).second) return;
    std::vector<std::string_view> known;
    if (const JsonTable* versions = acceptedVersions.AsTable()) {
        for (const auto& [name, version] : *versions) known.push_back(name);
    }
    Log::Warning("features.json: the game has no events of the type '{}'{}", type, DidYouMean(type, known));
}

// Tells of slips in an entry that would pass for something else: one without a readable end runs for ever.
void TellOfSlips(const Json& entry, const Json::List& schedule) {
    static const std::vector<std::string_view> known{
        "id", "type", "startsIn", "endsIn", "maxDuration", "minDuration", "metaVersion", "meta", "isWithdrawn"};
    static std::set<std::string> told;
    const auto tell = [&](const std::string& slip) {
        const std::string message = fmt::format("features.json: '{}' {}", entry["id"].ToText(), slip);
        if (told.insert(message).second) Log::Warning("{}", message);
    };
    for (const auto& [key, value] : entry.AsTable() ? *entry.AsTable() : JsonTable()) {
        if (std::ranges::find(known, key) == known.end())
            tell(fmt::format("has '{}', which nothing reads{}", key, DidYouMean(key, known)));
    }
    for (const char* time : {"startsIn", "endsIn"}) {
        if (!entry[time].IsNull() && !entry[time].AsInteger())
            tell(fmt::format("has no whole number of seconds as '{}'", time));
    }
    if (entry["endsIn"].AsInteger().value_or(INT64_MAX) <= entry["startsIn"].AsInteger().value_or(0))
        tell("ends before it begins");
    if (std::ranges::count(schedule, entry["id"], [](const Json& other) { return other["id"]; }) > 1)
        tell("stands there twice: whoever has finished the one never gets the other");
}

// Returns the name of the list, out of four, that the entry belongs to.
std::string ListOf(const Json& entry, const Json& acceptedVersions, std::int64_t start, std::int64_t end,
                   std::int64_t now) {
    const auto accepted = acceptedVersions[entry["type"].ToText()].AsNumber();
    if (!accepted) TellThatNobodyKnows(entry["type"].ToText(), acceptedVersions);
    if (!accepted || entry["metaVersion"].AsNumber().value_or(0) > *accepted) return "unsupported";
    if (end > 0 && now >= end) return "unavailable";
    return now < start ? "upcoming" : "available";
}

}  // namespace

void AddFeatures(PeerServices& services) {
    services.OnCloud("/game/v1/features/get", Signer::Device, [&services](CloudCall& call) -> Json {
        const Json schedule = services.Schedule();
        if (!schedule.AsList()) return Refuse(-1, "The schedule can't be read");
        std::map<std::string, Json::List> lists{
            {"available", {}}, {"upcoming", {}}, {"unavailable", {}}, {"unsupported", {}}};
        for (const Json& entry : *schedule.AsList()) {
            if (entry["isWithdrawn"] == Json(true)) continue;  // a game in which it runs ends what is in no list
            TellOfSlips(entry, *schedule.AsList());
            const auto start = services.begin + entry["startsIn"].AsInteger().value_or(0);
            const auto endsIn = entry["endsIn"].AsInteger();
            const auto end = endsIn ? services.begin + *endsIn : 0;
            Json told = Copy(entry);
            told.Set("startAt", start);
            told.Set("endAt", end);
            for (const char* own : {"startsIn", "endsIn", "isWithdrawn"}) EraseAt(told, own);
            lists[ListOf(entry, call.body["acceptedVersions"], start, end, call.now)].push_back(std::move(told));
        }
        JsonTable answer;
        for (auto& [name, list] : lists) answer[name] = std::move(list);
        return answer;
    });
}
