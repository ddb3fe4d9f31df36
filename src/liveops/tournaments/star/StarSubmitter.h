#pragma once

#include <memory>
#include <string>
#include <vector>

#include "liveops/tournaments/StarTournament.h"
#include "liveops/tournaments/star/CloudRequests.h"
#include "runtime/Fiber.h"
#include "runtime/Stored.h"

namespace StarTournament {

// Keeps the stars that a player has gained until the backend has them. Whatever it refuses, or never hears of, goes out
// with the next gain, when he comes to the map, or when he looks at the standings. Another player's wait for him.
//
// The backend adds whatever it is sent. When its answer was lost, his stars in the standings tell whether it had heard.
class StarSubmitter final {
public:
    StarSubmitter(std::shared_ptr<StarTournamentFeatureHandler> handler, std::shared_ptr<CloudRequests> requests,
                  std::shared_ptr<PresentPlayer> player)
        : handler(std::move(handler)), requests(std::move(requests)), player(std::move(player)) {}

    int StarsToSubmit();
    void AddStars(int stars);
    void SubmitStars(bool isInteractive);  // does nothing while stars are being sent already
    bool IsSubmitting() const { return !fiber->IsTerminated(); }
    Routine SubmitAll();  // also waits for stars that are being sent already

private:
    struct UnsubmittedStarsData {
        std::string FeatureId, Player;
        int UnsubmittedStars = 0;
        // How many stars were sent without an answer, and how many the backend had before that.
        int Sent = 0, Before = 0;
        static void Describe(auto& type) {
            type.Json("FeatureId", &UnsubmittedStarsData::FeatureId)
                .Json("UnsubmittedStars", &UnsubmittedStarsData::UnsubmittedStars)
                .Json("Player", &UnsubmittedStarsData::Player)
                .Json("Sent", &UnsubmittedStarsData::Sent)
                .Json("Before", &UnsubmittedStarsData::Before);
        }
    };
    struct AllUnsubmittedStars : UnsubmittedStarsData {
        std::vector<UnsubmittedStarsData> Others;  // of players who are away
        static void Describe(auto& type) {
            type.template Extends<UnsubmittedStarsData>().Json("Others", &AllUnsubmittedStars::Others);
        }
    };
    void TakeOwn();
    Routine Submit(RequestPriority priority);

    std::shared_ptr<StarTournamentFeatureHandler> handler;
    std::shared_ptr<CloudRequests> requests;
    std::shared_ptr<PresentPlayer> player;
    Stored<AllUnsubmittedStars> waiting{"StarTournament", "UnsubmittedStars"};
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

}  // namespace StarTournament
