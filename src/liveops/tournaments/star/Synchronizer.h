#pragma once

#include <memory>

#include "liveops/tournaments/StarTournament.h"
#include "liveops/tournaments/star/Results.h"
#include "runtime/Fiber.h"
#include "runtime/Stored.h"

namespace StarTournament {

// Joins a tournament that is offered, and fetches how one has ended: whenever the main map is about to come, and when
// a new schedule is there.
class Synchronizer final {
public:
    Synchronizer(IFeatureManager& features, std::shared_ptr<StarTournamentFeatureHandler> handler,
                 std::shared_ptr<CloudRequests> requests, std::shared_ptr<IAccount> account,
                 std::shared_ptr<PresentPlayer> player);

    // The player waits for an interactive one: it begins anew, and asks again for what is known.
    void Synchronize(bool isInteractive);
    bool IsSynchronizing() const { return !fiber->IsTerminated(); }

    // Of a tournament that has ended, until the player knows how.
    const Results& Ended() const { return ended; }
    void Forget() { ended = {}; }

    // Asking for a prize is what takes it: when the answer is lost, the next one says that somebody has it already. So
    // it is written down first, that this device asks.
    bool HasAskedForPrize(const std::string& featureId) const {
        return !featureId.empty() && claim->FeatureId == featureId && player->Owns(claim->Player);
    }
    void AsksForPrize(std::string featureId);
    void ForgetClaim() { claim.Set({}); }

private:
    struct Claim {
        std::string FeatureId, Player;
        static void Describe(auto& type) { type.Json("FeatureId", &Claim::FeatureId).Json("Player", &Claim::Player); }
    };
    Routine Run(bool isInteractive);

    std::shared_ptr<StarTournamentFeatureHandler> handler;
    std::shared_ptr<CloudRequests> requests;
    std::shared_ptr<IAccount> account;
    std::shared_ptr<PresentPlayer> player;
    Stored<Claim> claim{"StarTournament", "Claim"};
    Results ended;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    Subscription userChanged, scheduleUpdated;
};

}  // namespace StarTournament
