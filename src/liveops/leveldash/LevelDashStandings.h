#pragma once

#include <string>
#include <vector>

#include "cloud/client/LevelDashRecords.h"
#include "cloud/sync/CloudIdentity.h"

// How all stand, as the backend has told it last. Whoever came farthest is the first.
struct LevelDashStandings {
    LevelDashEntryDTO Entry;  // the player's own
    std::vector<LevelDashEntryDTO> Entries;
    std::vector<BasicCloudUserDTO> Users;

    bool IsOwn(const LevelDashEntryDTO& entry) const;
    // Who came equally far shares a rank, and the next one has the next: 1, 1, 2. -1 for who isn't there.
    int GetRank(const LevelDashEntryDTO& entry) const;
    int GetMyRank() const { return GetRank(Entry); }
    // That which counts for a prize: 0 for who has won no level yet, or else all would begin with the first one.
    int GetRankForPrize(const LevelDashEntryDTO& entry, int startLevel) const {
        return entry.maxLevel > startLevel ? GetRank(entry) : 0;
    }
    const BasicCloudUserDTO* GetUser(const std::string& userId) const;  // null when nothing is known of him

    // With a newer answer. What it lacks stays as it was.
    LevelDashStandings With(const LevelDashResult& answer, const CloudIdentity& me) const;

    static void Describe(auto& type) {
        type.Json("en", &LevelDashStandings::Entry)
            .Json("ens", &LevelDashStandings::Entries)
            .Json("tcu", &LevelDashStandings::Users);
    }
};
