// Who takes part in a tournament: players, each with a seat, and people whom the peer plays. They go on while it runs,
// so that places change before the player's eyes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "peer/Services.h"

constexpr int seatsInTournament = 50;

// That of whoever asks, also one that he took before he signed in; null when he has none. A copy shares its members.
Json FindSeat(const Json& seats, const CloudCall& call);
// The same one when he asks again. It holds "userId" and "deviceId".
Json TakeSeat(Json& table, const CloudCall& call);  // in its list "seats"

void ForgetSeats(Json& kept, const std::string& userId);

// Whether he hears now how it ended for him. Once, on whichever device, so that nobody gets his prize twice.
int TellPresented(Json& seat, bool isOver);

struct Competitor {
    std::string userId, deviceId;  // one of them is empty
    // From 0 up to 1: the same for the same question.
    double Draw(std::string_view question) const;
};
// All those beside the seats. In another tournament they are others, but for people whom the social network knows.
std::vector<Competitor> CompetitorsIn(std::string_view tournament, const Json& seats);

// One that belongs to a feature of `features.json`, which says when it ends.
struct ScheduledTournament {
    std::string id, type;
    std::int64_t begins = 0, ends = 0;
    bool IsOver(std::int64_t now) const { return now >= ends; }
    double PassedPart(std::int64_t now) const;  // from 0 to 1
};
std::vector<ScheduledTournament> ReadScheduledTournaments(const PeerServices& services);
std::optional<ScheduledTournament> FindScheduledTournament(const PeerServices& services, const CloudCall& call);

// What is told of these users.
Json::List DescribeUsers(const Json& kept, const std::vector<std::string>& userIds);
