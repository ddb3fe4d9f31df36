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
    // Players who came equally far share a rank, and the next one has the next number: 1, 1, 2. The rank is -1 for
    // somebody who takes no part.
    int GetRank(const LevelDashEntryDTO& entry) const;
    int GetMyRank() const { return GetRank(Entry); }
    const BasicCloudUserDTO* GetUser(const std::string& userId) const;  // null when nothing is known of him

    // Returns these standings updated with a newer answer. What the answer lacks stays as it was.
    LevelDashStandings With(const LevelDashResult& answer, const CloudIdentity& me) const;

    static void Describe(auto& type) {
        type.Json("en", &LevelDashStandings::Entry)
            .Json("ens", &LevelDashStandings::Entries)
            .Json("tcu", &LevelDashStandings::Users);
    }
};
