#pragma once

#include <optional>
#include <string>
#include <vector>

#include "liveops/tournaments/star/CloudRequests.h"

namespace StarTournament {

struct Participant {
    Entry entry;
    std::string FirstName;   // one by chance where his own isn't known, the same wherever he is shown
    std::string externalId;  // in the network that has his picture; may be empty
};

// The standings of one instance. They are asked for anew rather than stored.
class Results final {
public:
    Results() = default;
    explicit Results(const Answer& answer);

    const std::string& FeatureId() const { return featureId; }
    const std::vector<Participant>& Participants() const { return participants; }  // the one with the most stars first
    int Rank() const { return rank; }  // the player's, from 1 on; 0 when he isn't among them
    int Stars() const { return rank > 0 ? participants[static_cast<std::size_t>(rank) - 1].entry.Stars : 0; }  // his
    bool AreAvailable() const { return !participants.empty(); }

private:
    std::string featureId;
    std::vector<Participant> participants;
    int rank = 0;
};

}  // namespace StarTournament
