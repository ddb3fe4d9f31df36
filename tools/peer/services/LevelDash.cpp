// The race through the levels of the map: all of a group began at the same one, and whoever comes farthest wins.
#include <algorithm>
#include <cmath>

#include "peer/services/Competitors.h"

namespace {

constexpr std::size_t rivals = 19;

Json& RaceOf(CloudCall& call, const ScheduledTournament& dash) {
    return TableIn(TableIn(call.kept, "levelDashes"), dash.id);
}

Json DescribeRunner(const Json& userId, const Json& deviceId, std::int64_t maxLevel) {
    return JsonTable{{"userId", userId}, {"deviceId", deviceId}, {"maxLevel", maxLevel}, {"tournamentId", 1}};
}
Json DescribeRunner(const Json& seat) {
    return DescribeRunner(seat["userId"], seat["deviceId"], seat["maxLevel"].AsInteger().value_or(0));
}

// Returns how many levels a competitor has won. Some hurry, some begin late, and some hardly play.
std::int64_t LevelsOf(const Competitor& competitor, double passedPart) {
    return static_cast<std::int64_t>(28 * competitor.Draw("skill") *
                                     std::pow(passedPart, 0.5 + competitor.Draw("haste")));
}

Json DescribeRace(CloudCall& call, const ScheduledTournament& dash) {
    Json& group = RaceOf(call, dash);
    Json::List entries;
    std::vector<std::string> userIds;
    for (const Json& seat : group["seats"].AsList() ? *group["seats"].AsList() : Json::List()) {
        entries.push_back(DescribeRunner(seat));
        userIds.push_back(seat["userId"].ToText());
    }
    std::vector<Competitor> competitors = CompetitorsIn(dash.id, call.kept, group["seats"]);
    competitors.resize(std::min(competitors.size(), rivals));
    for (const Competitor& competitor : competitors) {
        const std::int64_t level =
            group["level"].AsInteger().value_or(0) + LevelsOf(competitor, dash.PassedPart(call.now));
        entries.push_back(DescribeRunner(competitor.userId, competitor.deviceId, level));
        userIds.push_back(competitor.userId);
    }
    JsonTable answer{{"featureId", dash.id}, {"endAt", dash.ends}};
    if (const Json seat = FindSeat(group["seats"], call); !seat.IsNull()) answer["entry"] = DescribeRunner(seat);
    answer["competitors"] = JsonTable{{"entries", std::move(entries)}, {"users", DescribeUsers(call.kept, userIds)}};
    return answer;
}

Json JoinRace(CloudCall& call, const ScheduledTournament& dash) {
    Json& group = RaceOf(call, dash);
    if (FindSeat(group["seats"], call).IsNull()) {
        if (dash.IsOver(call.now)) return Refuse(-18, "Nobody can join any more");
        const std::int64_t level = call.body["level"].AsInteger().value_or(0);
        Json seat = TakeSeat(group, call);
        seat.Set("maxLevel", level);
        if (group["level"].IsNull()) group.Set("level", level);
    }
    return DescribeRace(call, dash);
}

Json SubmitLevel(CloudCall& call, const ScheduledTournament& dash) {
    Json seat = FindSeat(RaceOf(call, dash)["seats"], call);
    if (seat.IsNull()) return Refuse(-404, "He isn't in this race");
    if (!dash.IsOver(call.now))
        seat.Set("maxLevel",
                 std::max(seat["maxLevel"].AsInteger().value_or(0), call.body["levelId"].AsInteger().value_or(0)));
    return JsonTable{{"featureId", dash.id}};
}

Json TellReward(CloudCall& call, const ScheduledTournament& dash) {
    Json answer = DescribeRace(call, dash);
    Json seat = FindSeat(RaceOf(call, dash)["seats"], call);
    answer.Set("rewardStatus", TellPresented(seat, dash.IsOver(call.now)));
    return answer;
}

}  // namespace

void AddLevelDash(PeerServices& services) {
    const auto add = [&services](const std::string& endpoint, Json (*answer)(CloudCall&, const ScheduledTournament&)) {
        services.OnCloud("/game/v1/level-dash/" + endpoint, Signer::Device,
                         [&services, answer](CloudCall& call) -> Json {
                             const auto dash = FindScheduledTournament(services, call);
                             return dash ? answer(call, *dash) : Refuse(-404, "There is no such race");
                         });
    };
    add("join", &JoinRace);
    add("status", &DescribeRace);
    add("submit-score", &SubmitLevel);
    add("reward-status", &TellReward);
}
