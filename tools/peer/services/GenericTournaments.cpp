// Tournaments that belong to a scheduled feature, for scores of whatever kind: "stars" are added up, of "maxLevel" and
// "maxRows" the greatest counts.
#include <algorithm>
#include <cmath>

#include "peer/services/Competitors.h"

namespace {

Json& GroupOf(CloudCall& call, const ScheduledTournament& instance) {
    return TableIn(TableIn(call.kept, "genericTournaments"), instance.id);
}

// Returns a competitor's score. He collects all the time, some competitors more and some less.
Json ScoreOf(const Competitor& competitor, double passedPart) {
    const double reached = std::pow(passedPart, 0.5 + competitor.Draw("haste")) * competitor.Draw("skill");
    return JsonTable{{"stars", static_cast<int>(90 * reached)},
                     {"maxLevel", 20 + static_cast<int>(180 * competitor.Draw("level"))},
                     {"maxRows", static_cast<int>(150 * reached)}};
}

// Entries go by the user's id, or that of the device where nobody is signed in.
Json DescribeEntry(const std::string& userId, const std::string& deviceId, const Json& score) {
    return JsonTable{
        {"_id", userId.empty() ? deviceId : userId}, {"user", userId}, {"device", deviceId}, {"score", score}};
}
Json DescribeSeat(const Json& seat) {
    return DescribeEntry(seat["userId"].ToText(), seat["deviceId"].ToText(), seat["score"]);
}

Json DescribeCompetitors(CloudCall& call, const ScheduledTournament& instance) {
    const Json& seats = GroupOf(call, instance)["seats"];
    Json::List entries;
    std::vector<std::string> userIds;
    for (const Json& seat : seats.AsList() ? *seats.AsList() : Json::List()) {
        entries.push_back(DescribeSeat(seat));
        userIds.push_back(seat["userId"].ToText());
    }
    const double passedPart = instance.PassedPart(call.now);
    for (const Competitor& competitor : CompetitorsIn(instance.id, call.kept, seats)) {
        entries.push_back(DescribeEntry(competitor.userId, competitor.deviceId, ScoreOf(competitor, passedPart)));
        userIds.push_back(competitor.userId);
    }
    return JsonTable{{"entries", std::move(entries)}, {"users", DescribeUsers(call.kept, userIds)}};
}

Json Describe(CloudCall& call, const ScheduledTournament& instance) {
    JsonTable answer{{"featureId", instance.id}, {"endAt", instance.ends}};
    const Json seat = FindSeat(GroupOf(call, instance)["seats"], call);
    if (!seat.IsNull()) answer["entry"] = DescribeSeat(seat);
    answer["competitors"] = DescribeCompetitors(call, instance);
    return answer;
}

void AddScore(Json& seat, const Json& told) {
    Json& score = TableIn(seat, "score");
    for (const auto& [name, value] : told.AsTable() ? *told.AsTable() : JsonTable()) {
        const auto before = score[name].AsInteger().value_or(0), now = value.AsInteger().value_or(0);
        score.Set(name, name == "stars" ? before + now : std::max(before, now));
    }
}

Json Join(CloudCall& call, const ScheduledTournament& instance) {
    Json& group = GroupOf(call, instance);
    if (FindSeat(group["seats"], call).IsNull()) {
        if (instance.IsOver(call.now)) return Refuse(-18, "Nobody can join any more");
        Json seat = TakeSeat(group, call);
        AddScore(seat, call.body["score"]);
    }
    return Describe(call, instance);
}

Json Submit(CloudCall& call, const ScheduledTournament& instance) {
    Json seat = FindSeat(GroupOf(call, instance)["seats"], call);
    if (seat.IsNull()) return Refuse(-404, "He isn't in this tournament");
    if (!instance.IsOver(call.now)) AddScore(seat, call.body["score"]);
    return JsonTable();
}

Json Present(CloudCall& call, const ScheduledTournament& instance) {
    JsonTable answer{{"competitors", DescribeCompetitors(call, instance)}};
    Json seat = FindSeat(GroupOf(call, instance)["seats"], call);
    answer["presentResult"] = TellPresented(seat, instance.IsOver(call.now));
    return answer;
}

}  // namespace

void AddGenericTournaments(PeerServices& services) {
    const auto add = [&services](const std::string& endpoint, Json (*answer)(CloudCall&, const ScheduledTournament&)) {
        services.OnCloud("/game/v1/generic-tournament/" + endpoint, Signer::Device,
                         [&services, answer](CloudCall& call) -> Json {
                             const auto instance = FindScheduledTournament(services, call);
                             return instance ? answer(call, *instance) : Refuse(-404, "There is no such tournament");
                         });
    };
    add("join", &Join);
    add("status", &Describe);
    add("submit", &Submit);
    add("present", &Present);

    services.OnCloud("/game/v1/generic-tournament/get-past-unclaimed", Signer::Device,
                     [&services](CloudCall& call) -> Json {
                         std::vector<ScheduledTournament> instances = ReadScheduledTournaments(services);
                         std::ranges::stable_sort(instances, {}, &ScheduledTournament::ends);
                         for (const ScheduledTournament& instance : instances) {
                             if (Json(instance.type) != call.body["kind"] || !instance.IsOver(call.now)) continue;
                             const Json seat = FindSeat(GroupOf(call, instance)["seats"], call);
                             if (!seat.IsNull() && seat["isPresented"] != Json(true))
                                 return JsonTable{{"featureId", instance.id}};
                         }
                         return JsonTable{{"returnCode", 1}};
                     });
}
