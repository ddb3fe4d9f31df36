#include "liveops/tournaments/star/Results.h"

#include <algorithm>

#include "accounts/Portraits.h"

namespace StarTournament {

namespace {

Participant Describe(const Entry& entry, bool isPlayer, const Answer& answer) {
    const auto user = std::ranges::find(answer.users, entry.UserId, &BasicCloudUserDTO::id);
    const bool isKnown = user != answer.users.end();
    return {.entry = entry,
            .FirstName = NameInRanking(isKnown ? user->displayName : "", entry.DeviceId, isPlayer),
            .externalId = isKnown ? user->externalId : ""};
}

}  // namespace

Results::Results(const Answer& answer) : featureId(answer.featureId) {
    const auto isPlayer = [&](const Entry& entry) { return answer.own == entry; };
    for (const Entry& entry : answer.entries) participants.push_back(Describe(entry, isPlayer(entry), answer));
    // Among participants with equally many stars the player comes first, and the others stay as the backend lists them.
    std::ranges::stable_sort(participants, [&](const Participant& a, const Participant& b) {
        if (a.entry.Stars != b.entry.Stars) return a.entry.Stars > b.entry.Stars;
        return isPlayer(a.entry) && !isPlayer(b.entry);
    });
    const auto own = std::ranges::find_if(participants, isPlayer, &Participant::entry);
    if (own != participants.end()) rank = static_cast<int>(own - participants.begin()) + 1;
}

}  // namespace StarTournament
