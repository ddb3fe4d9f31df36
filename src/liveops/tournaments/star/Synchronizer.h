#pragma once

#include <memory>

#include "liveops/tournaments/StarTournament.h"
#include "liveops/tournaments/star/Results.h"
#include "runtime/Fiber.h"

namespace StarTournament {

// Joins a tournament that is offered, and fetches how one has ended: whenever the main map is about to come, and when
// a new schedule is there.
class Synchronizer final {
public:
    Synchronizer(IFeatureManager& features, std::shared_ptr<StarTournamentFeatureHandler> handler,
                 std::shared_ptr<CloudRequests> requests, std::shared_ptr<PresentClaims> prizes, IAccount& account);

    // The player waits for an interactive one: it begins anew, and asks again for what is known.
    void Synchronize(bool isInteractive);
    bool IsSynchronizing() const { return !fiber->IsTerminated(); }

    // Of a tournament that has ended, until the player knows how.
    const Results& Ended() const { return ended; }
    void Forget() { ended = {}; }

private:
    Routine Run(bool isInteractive);

    std::shared_ptr<StarTournamentFeatureHandler> handler;
    std::shared_ptr<CloudRequests> requests;
    std::shared_ptr<PresentClaims> prizes;
    Results ended;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    Subscription userChanged, scheduleUpdated;
};

}  // namespace StarTournament
