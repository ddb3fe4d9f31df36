#include "peer/services/Competitors.h"

#include <fmt/format.h>

#include <algorithm>

#include "peer/services/People.h"
#include "runtime/Codecs.h"

namespace {

std::string DeviceIdOf(const CloudCall& call) { return IdOf("device", call.deviceUid); }

bool IsOf(const Json& seat, std::string_view userId) { return seat["userId"] == Json(userId); }

}  // namespace

Json FindSeat(const Json& seats, const CloudCall& call) {
    const Json::List* const all = seats.AsList();
    if (!all) return {};
    if (!call.userId.empty()) {
        const auto own = std::ranges::find_if(*all, [&](const Json& seat) { return IsOf(seat, call.userId); });
        if (own != all->end()) return *own;
    }
    for (Json seat : *all) {
        if (!IsOf(seat, "") || seat["deviceId"] != Json(DeviceIdOf(call))) continue;
        seat.Set("userId", call.userId);
        return seat;
    }
    return {};
}

Json TakeSeat(Json& table, const CloudCall& call) {
    if (!table["seats"].AsList()) table.Set("seats", Json::List());
    if (Json seat = FindSeat(table["seats"], call); !seat.IsNull()) return seat;
    const Json seat = JsonTable{{"userId", call.userId}, {"deviceId", DeviceIdOf(call)}};
    table["seats"].AsList()->push_back(seat);
    return seat;
}

void ForgetSeats(Json& kept, const std::string& userId) {
    for (const Json& groups : {kept["tournaments"]["groups"], kept["genericTournaments"], kept["levelDashes"]}) {
        for (const auto& [id, group] : groups.AsTable() ? *groups.AsTable() : JsonTable()) {
            if (Json::List* const seats = group["seats"].AsList())
                std::erase_if(*seats, [&](const Json& seat) { return IsOf(seat, userId); });
        }
    }
}

int TellPresented(Json& seat, bool isOver) {
    enum PresentResult : int { NoValidEntry = -1, Active = 0, Presented = 1, PreviouslyPresented = 2 };
    if (seat.IsNull()) return NoValidEntry;
    if (!isOver) return Active;
    if (seat["isPresented"] == Json(true)) return PreviouslyPresented;
    seat.Set("isPresented", true);
    return Presented;
}

double Competitor::Draw(std::string_view question) const {
    return static_cast<double>(Codecs::SpreadingNumber(fmt::format("{}{} {}", userId, deviceId, question)) % 1000) /
           1000;
}

std::vector<Competitor> CompetitorsIn(std::string_view tournament, const Json& kept, const Json& seats) {
    const Json::List taken = seats.AsList() ? *seats.AsList() : Json::List();
    std::vector<Competitor> competitors;
    for (const Person& person : AllPeople()) {
        const std::string userId = UserIdOf(kept, person);
        if (person.levels > 0 && std::ranges::none_of(taken, [&](const Json& seat) { return IsOf(seat, userId); }))
            competitors.push_back({.userId = userId});
    }
    for (int i = 0; competitors.size() + taken.size() < seatsInTournament; ++i)
        competitors.push_back({.deviceId = IdOf("competitor", fmt::format("{} {}", tournament, i))});
    return competitors;
}

double ScheduledTournament::PassedPart(std::int64_t now) const {
    const auto length = static_cast<double>(std::max<std::int64_t>(ends - begins, 1));
    return std::clamp(static_cast<double>(now - begins) / length, 0.0, 1.0);
}

std::vector<ScheduledTournament> ReadScheduledTournaments(const PeerServices& services) {
    const Json schedule = services.Schedule();
    std::vector<ScheduledTournament> tournaments;
    for (const Json& entry : schedule.AsList() ? *schedule.AsList() : Json::List()) {
        const std::int64_t begins = services.begin + entry["startsIn"].AsInteger().value_or(0);
        const auto endsIn = entry["endsIn"].AsInteger();
        tournaments.push_back({.id = entry["id"].ToText(),
                               .type = entry["type"].ToText(),
                               .begins = begins,
                               .ends = endsIn ? services.begin + *endsIn : std::numeric_limits<std::int32_t>::max()});
    }
    return tournaments;
}

std::optional<ScheduledTournament> FindScheduledTournament(const PeerServices& services, const CloudCall& call) {
    for (ScheduledTournament& tournament : ReadScheduledTournaments(services)) {
        if (call.body["featureId"] == Json(tournament.id)) return std::move(tournament);
    }
    return std::nullopt;
}

Json::List DescribeUsers(const Json& kept, const std::vector<std::string>& userIds) {
    Json::List users;
    for (const std::string& id : userIds) {
        const auto person =
            std::ranges::find(AllPeople(), id, [&](const Person& person) { return UserIdOf(kept, person); });
        if (const Json& user = kept["users"][id]; !user.IsNull())
            users.push_back(
                JsonTable{{"_id", id}, {"externalId", user["externalId"]}, {"displayName", user["displayName"]}});
        else if (person != AllPeople().end())
            users.push_back(JsonTable{{"_id", id}, {"externalId", person->id}, {"displayName", person->Name()}});
    }
    return users;
}
