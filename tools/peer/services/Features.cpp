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
        const Json schedule = ReadWritten(call.folder / "features.json");
        std::map<std::string, Json::List> lists{
            {"available", {}}, {"upcoming", {}}, {"unavailable", {}}, {"unsupported", {}}};
        for (const Json& entry : schedule.AsList() ? *schedule.AsList() : Json::List()) {
            if (entry["isWithdrawn"] == Json(true)) continue;  // a game in which it runs ends what is in no list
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
