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

    // Starts a synchronization. For an interactive one the player is waiting, so it begins anew and also asks for what
    // is known already.
    void Synchronize(bool isInteractive);
    bool IsSynchronizing() const { return !fiber->IsTerminated(); }

    // The results of a tournament that has ended, until the player has seen them.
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
