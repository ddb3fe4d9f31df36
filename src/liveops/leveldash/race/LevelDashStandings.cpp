#include "liveops/leveldash/LevelDashStandings.h"

#include <algorithm>

bool LevelDashStandings::IsOwn(const LevelDashEntryDTO& entry) const {
    return CloudIdentity{Entry.userId, Entry.deviceId}.Owns(entry.userId, entry.deviceId);
}

int LevelDashStandings::GetRank(const LevelDashEntryDTO& entry) const {
    int rank = 0;
    for (std::size_t i = 0; i < Entries.size(); ++i) {
        if (i == 0 || Entries[i].maxLevel != Entries[i - 1].maxLevel) ++rank;
        if (CloudIdentity{entry.userId, entry.deviceId}.Owns(Entries[i].userId, Entries[i].deviceId)) return rank;
    }
    return -1;
}

const BasicCloudUserDTO* LevelDashStandings::GetUser(const std::string& userId) const {
    const auto found = std::ranges::find(Users, userId, &BasicCloudUserDTO::id);
    return userId.empty() || found == Users.end() ? nullptr : &*found;
}

LevelDashStandings LevelDashStandings::With(const LevelDashResult& answer, const CloudIdentity& me) const {
    LevelDashStandings merged = *this;
    if (answer.competitors) {
        merged.Entries = answer.competitors->entries;
        // The base class leaves the users' secrets out.
        merged.Users.assign(answer.competitors->users.begin(), answer.competitors->users.end());
    }
    const auto own =
        std::ranges::find_if(merged.Entries, [&](const auto& entry) { return me.Owns(entry.userId, entry.deviceId); });
    // Some answers have an empty entry.
    const bool isTold = answer.entry && !(answer.entry->userId + answer.entry->deviceId).empty();
    if (isTold)
        merged.Entry = *answer.entry;
    else if (own != merged.Entries.end())
        merged.Entry = *own;
    if (merged.GetMyRank() < 0 && isTold) merged.Entries.push_back(merged.Entry);
    // Among equals the player stands first, and the others as the backend has them.
    std::ranges::stable_sort(merged.Entries, [&](const auto& a, const auto& b) {
        return a.maxLevel != b.maxLevel ? a.maxLevel > b.maxLevel : merged.IsOwn(a) && !merged.IsOwn(b);
    });
    return merged;
}
