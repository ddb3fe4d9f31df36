#include "liveops/tournaments/star/Results.h"

#include <algorithm>

#include "accounts/Portraits.h"
#include "base/StableHash.h"
#include "platform/L.h"

namespace StarTournament {

namespace {

constexpr std::size_t longestName = 20;

Participant Describe(const Entry& entry, bool isPlayer, const Answer& answer, const IAccount& account) {
    Participant participant{.entry = entry};
    if (const auto user = std::ranges::find(answer.users, entry.UserId, &BasicCloudUserDTO::id);
        user != answer.users.end()) {
        participant.FirstName = CloudUser{.displayName = user->displayName}.GetFirstName(longestName);
        participant.externalId = user->externalId;
    } else if (isPlayer) {
        participant.FirstName = account.GetFirstName();
        if (participant.FirstName.empty()) participant.FirstName = L::Get("You");
    } else if (!entry.DeviceId.empty()) {
        participant.FirstName = PortraitsTextureDatabase::GetRandomName(StableHash(entry.DeviceId));
    }
    if (isPlayer && participant.externalId.empty() && account.HasValidCloudUser())
        participant.externalId = account.GetCloudUser()->externalId;
    return participant;
}

}  // namespace

Results::Results(const Answer& answer, const IAccount& account) : featureId(answer.featureId) {
    const auto isPlayer = [&](const Entry& entry) { return answer.own == entry; };
    for (const Entry& entry : answer.entries)
        participants.push_back(Describe(entry, isPlayer(entry), answer, account));
    // Among equals the player stands first, and the others as the backend has them.
    std::ranges::stable_sort(participants, [&](const Participant& a, const Participant& b) {
        if (a.entry.Stars != b.entry.Stars) return a.entry.Stars > b.entry.Stars;
        return isPlayer(a.entry) && !isPlayer(b.entry);
    });
    const auto own = std::ranges::find_if(participants, isPlayer, &Participant::entry);
    if (own != participants.end()) rank = static_cast<int>(own - participants.begin()) + 1;
}

}  // namespace StarTournament
