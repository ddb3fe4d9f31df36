// The tournament with tickets. One period follows the other; in each, who joins is seated among others, plays six
// levels, and hears in the end how it went. `tournament.json` in the peer's folder says how long a period takes, in
// seconds:
// {"closesIn": 60, "endsIn": 120}. A change counts for the running one, from now on.
#include <fmt/format.h>

#include <algorithm>

#include "peer/services/Competitors.h"
#include "peer/services/People.h"

namespace {

struct Period {
    std::int64_t id = 0, begins = 0, closes = 0, ends = 0;
};

Period ReadPeriod(const Json& tournaments, std::int64_t id) {
    const Json& period = tournaments["periods"][std::to_string(id)];
    return {.id = id,
            .begins = period["begins"].AsInteger().value_or(0),
            .closes = period["closes"].AsInteger().value_or(0),
            .ends = period["ends"].AsInteger().value_or(0)};
}

// Returns the running tournament. When it is over, this begins the next one.
Period GetPresentPeriod(CloudCall& call, Json& tournaments) {
    const Json plan = ReadWritten(call.folder / "tournament.json");
    const std::int64_t endsIn = std::max<std::int64_t>(plan["endsIn"].AsInteger().value_or(5400), 1);
    const std::int64_t closesIn = std::min(plan["closesIn"].AsInteger().value_or(endsIn * 2 / 3), endsIn);
    const std::string seen = fmt::format("{} {}", closesIn, endsIn);

    Period period = ReadPeriod(tournaments, tournaments["period"].AsInteger().value_or(0));
    const bool isOver = call.now >= period.ends;
    if (!isOver && tournaments["plan"] == Json(seen)) return period;
    if (isOver) period = {.id = period.id + 1, .begins = call.now};
    period.closes = call.now + closesIn, period.ends = call.now + endsIn;
    tournaments.Set("plan", seen);
    tournaments.Set("period", period.id);
    TableIn(tournaments, "periods")
        .Set(std::to_string(period.id),
             JsonTable{{"begins", period.begins}, {"closes", period.closes}, {"ends", period.ends}});
    return period;
}

// Returns a competitor's best scores. He plays one level after the other at a pace of his own, and then all of them
// again. Some competitors have begun before the player came.
JsonTable ScoresOf(const Competitor& competitor, const std::vector<std::vector<int>>& levels, double passedPart) {
    double moment = competitor.Draw("begins") * 1.2 - 0.8;
    const double pace = 0.03 + competitor.Draw("pace") * 0.12, skill = competitor.Draw("skill");
    std::vector<int> best(levels.size());
    for (int round = 0; round < 3; ++round) {
        for (std::size_t i = 0; i < levels.size() && moment <= passedPart; ++i, moment += pace) {
            const double luck = (skill + competitor.Draw(fmt::format("{} {}", round, i))) / 2;
            best[i] = std::max(best[i], ScoreWithLuck(levels[i], luck));
        }
    }
    JsonTable scores;
    for (std::size_t i = 0; i < best.size(); ++i) {
        if (best[i] > 0) scores[std::to_string(i)] = best[i];
    }
    return scores;
}

Json Describe(const CloudCall& call, const Json& tournaments, const Period& period, std::int64_t tournamentId) {
    JsonTable answer{{"periodId", period.id},
                     {"tournamentId", tournamentId},
                     {"closes", period.closes - call.now},
                     {"ends", period.ends - call.now}};
    Json::List entries;
    std::vector<std::string> userIds;
    if (tournamentId > 0) {
        const Json& seats = tournaments["groups"][std::to_string(tournamentId)]["seats"];
        for (const Json& seat : *seats.AsList()) {
            entries.push_back(
                JsonTable{{"userId", seat["userId"]}, {"deviceId", seat["deviceId"]}, {"scores", seat["scores"]}});
            userIds.push_back(seat["userId"].ToText());
        }
        const auto ranksBelow = static_cast<std::size_t>(std::max<std::int64_t>(tournamentId / 10'000'000 - 1, 0));
        const auto levels = ReadStarThresholdsOfSet("Tournament", ranksBelow);
        const double passedPart = static_cast<double>(std::min(call.now, period.ends) - period.begins) /
                                  static_cast<double>(period.ends - period.begins);
        for (const Competitor& competitor : CompetitorsIn(std::to_string(tournamentId), call.kept, seats)) {
            entries.push_back(JsonTable{{"userId", competitor.userId},
                                        {"deviceId", competitor.deviceId},
                                        {"scores", ScoresOf(competitor, levels, passedPart)}});
            userIds.push_back(competitor.userId);
        }
    }
    answer["entries"] = std::move(entries);
    answer["users"] = DescribeUsers(call.kept, userIds);
    return answer;
}

// The player's seat: in the oldest tournament whose end he hasn't seen, or else in the running one.
struct Place {
    std::int64_t tournamentId = 0;
    Period period;
    Json seat;
};
std::int64_t PeriodOf(std::int64_t tournamentId) { return tournamentId % 10'000'000; }

std::optional<Place> FindPlace(const CloudCall& call, const Json& tournaments) {
    std::optional<Place> oldest;
    const JsonTable* const groups = tournaments["groups"].AsTable();
    for (const auto& [id, group] : groups ? *groups : JsonTable()) {
        const Json seat = FindSeat(group["seats"], call);
        if (seat.IsNull() || seat["isPresented"] == Json(true)) continue;
        const std::int64_t tournamentId = std::stoll(id);
        if (!oldest || PeriodOf(tournamentId) < oldest->period.id)
            oldest = Place{tournamentId, ReadPeriod(tournaments, PeriodOf(tournamentId)), seat};
    }
    return oldest;
}

// Finds the player's seat in the tournament that the game names. Returns null when there is no such tournament, or he
// has no seat in it.
Json FindNamedSeat(const CloudCall& call, const Json& tournaments, std::int64_t& tournamentId) {
    tournamentId = call.body["tournamentId"].AsInteger().value_or(0);
    return FindSeat(tournaments["groups"][std::to_string(tournamentId)]["seats"], call);
}

Json Status(CloudCall& call) {
    Json& tournaments = TableIn(call.kept, "tournaments");
    const Period present = GetPresentPeriod(call, tournaments);
    const auto place = FindPlace(call, tournaments);
    return Describe(call, tournaments, place ? place->period : present, place ? place->tournamentId : 0);
}

Json JoinTournament(CloudCall& call) {
    Json& tournaments = TableIn(call.kept, "tournaments");
    const Period present = GetPresentPeriod(call, tournaments);
    if (const auto place = FindPlace(call, tournaments); place && place->period.id == present.id)
        return Describe(call, tournaments, present, place->tournamentId);
    const std::int64_t type = call.body["tournamentType"].AsInteger().value_or(0);
    if (type < 1 || type > 3) return Refuse(-7, "There is no such tournament");
    if (call.now >= present.closes) return Refuse(-18, "Nobody can join any more");
    const std::int64_t tournamentId = type * 10'000'000 + present.id;
    Json& group = TableIn(TableIn(tournaments, "groups"), std::to_string(tournamentId));
    TakeSeat(group, call).Set("scores", JsonTable());
    return Describe(call, tournaments, present, tournamentId);
}

Json GetTournament(CloudCall& call) {
    Json& tournaments = TableIn(call.kept, "tournaments");
    GetPresentPeriod(call, tournaments);
    std::int64_t tournamentId = 0;
    if (FindNamedSeat(call, tournaments, tournamentId).IsNull()) return Refuse(-404, "He isn't in this tournament");
    return Describe(call, tournaments, ReadPeriod(tournaments, PeriodOf(tournamentId)), tournamentId);
}

Json SubmitScore(CloudCall& call) {
    Json& tournaments = TableIn(call.kept, "tournaments");
    GetPresentPeriod(call, tournaments);
    std::int64_t tournamentId = 0;
    const Json seat = FindNamedSeat(call, tournaments, tournamentId);
    if (seat.IsNull()) return Refuse(-404, "He isn't in this tournament");
    const auto level = call.body["score"]["leaderboard"].AsInteger(), score = call.body["score"]["score"].AsInteger();
    if (!level || *level < 0 || *level > 5 || !score) return Refuse(-7, "There is no score");
    const Period period = ReadPeriod(tournaments, PeriodOf(tournamentId));
    if (call.now < period.ends) {
        Json scores = seat["scores"];
        scores.Set(std::to_string(*level),
                   std::max(*score, scores[std::to_string(*level)].AsInteger().value_or(*score)));
    }
    return Describe(call, tournaments, period, tournamentId);
}

Json Present(CloudCall& call) {
    Json& tournaments = TableIn(call.kept, "tournaments");
    GetPresentPeriod(call, tournaments);
    std::int64_t tournamentId = 0;
    Json seat = FindNamedSeat(call, tournaments, tournamentId);
    const Period period = ReadPeriod(tournaments, PeriodOf(tournamentId));
    Json answer = seat.IsNull() ? Json(JsonTable()) : Describe(call, tournaments, period, tournamentId);
    answer.Set("presentResult", TellPresented(seat, call.now >= period.ends));
    return answer;
}

}  // namespace

void AddTournaments(PeerServices& services) {
    services.OnCloud("/game/v1/tournament/status", Signer::Device, &Status);
    services.OnCloud("/game/v1/tournament/join", Signer::Device, &JoinTournament);
    services.OnCloud("/game/v1/tournament/get", Signer::Device, &GetTournament);
    services.OnCloud("/game/v1/tournament/submit", Signer::Device, &SubmitScore);
    services.OnCloud("/game/v1/tournament/present", Signer::Device, &Present);
}
