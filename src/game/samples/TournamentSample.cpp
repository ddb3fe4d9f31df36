#include "game/samples/TournamentSample.h"

#include "cloud/client/RequestFactory.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "runtime/Fiber.h"

namespace {

struct SampleBackend final : ICloudRequestRunner {
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        if (request->endpoint != "/game/v1/tournament/status") co_return;
        Json::List entries;
        for (int i = 0; i < 50; ++i) {
            JsonTable scores;
            for (int level = 0; level < 4; ++level) scores[std::to_string(level)] = (50 - i) * 110 + level * 90;
            entries.push_back(JsonTable{{"deviceId", i == 11 ? "device" : fmt::format("player {}", i)},
                                        {"scores", std::move(scores)}});
        }
        request->Answer(Json(JsonTable{{"returnCode", 0},
                                       {"periodId", 1},
                                       {"tournamentId", 10'000'001},
                                       {"ends", 20'530},
                                       {"closes", 13'000},
                                       {"entries", std::move(entries)}})
                            .Write());
    }
};

}  // namespace

std::shared_ptr<RequestFactory> MakeSampleBackend() {
    return std::make_shared<RequestFactory>(std::make_shared<SampleBackend>());
}

void SeatInTournament(std::shared_ptr<Tournament> tournament) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(tournament->Cloud().UpdateStatus({}));
    fiber.StepUntilTerminated();
    tournament->Cloud().KeepScore(0, 99'999);  // waits to be sent
}
