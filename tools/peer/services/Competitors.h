// Who takes part in a tournament: players, each with a seat, and people whom the peer plays. They go on while it runs,
// so that places change before the player's eyes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "peer/Services.h"

constexpr int seatsInTournament = 50;

// Returns the seat of the player who asks, also one that he took before he signed in, or null when he has none. A copy
// of the seat shares its members.
Json FindSeat(const Json& seats, const CloudCall& call);
// Gives the player a seat in the table, or the one that he already has. It holds "userId" and "deviceId".
Json TakeSeat(Json& table, const CloudCall& call);  // in its list "seats"

void ForgetSeats(Json& kept, const std::string& userId);

// Returns whether the player is told now how the tournament ended for him. He is told only once, on whichever device,
// so that he doesn't get his prize twice.
int TellPresented(Json& seat, bool isOver);

struct Competitor {
    std::string userId, deviceId;  // one of them is empty
    // Returns a random number from 0 up to 1, which is always the same for the same question.
    double Draw(std::string_view question) const;
};
// Returns all competitors who are no players with a seat. Each tournament has others, except for people of the social
// network, who take part in all.
std::vector<Competitor> CompetitorsIn(std::string_view tournament, const Json& kept, const Json& seats);

// A tournament that belongs to a feature of `features.json`, which says when it ends.
struct ScheduledTournament {
    std::string id, type;
    std::int64_t begins = 0, ends = 0;
    bool IsOver(std::int64_t now) const { return now >= ends; }
    double PassedPart(std::int64_t now) const;  // from 0 to 1
};
std::vector<ScheduledTournament> ReadScheduledTournaments(const PeerServices& services);
std::optional<ScheduledTournament> FindScheduledTournament(const PeerServices& services, const CloudCall& call);

// Returns what the game is told about these users.
Json::List DescribeUsers(const Json& kept, const std::vector<std::string>& userIds);
