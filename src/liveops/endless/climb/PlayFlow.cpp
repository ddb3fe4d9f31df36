#include "liveops/endless/climb/PlayFlow.h"

#include "liveops/endless/climb/Views.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

std::string EndlessChallengePlayFlow::GetLevelDescriptionForEndUser() const { return L::Get("Endless Challenge"); }

Routine EndlessChallengePlayFlow::Run() {
    const EnumeratorResult<bool> again;
    do {
        again.value = hasPlayed = false;
        co_yield EventPlayFlow::Run();
        if (hasPlayed && !handler->ShouldDeactivateFeature()) co_yield handler->TryShowLeaderboard(false, again);
        // If the event has ended meanwhile, also while the player looked at the ranking, the map tells him.
    } while (again && handler->IsEndlessChallengeActive() && !handler->ShouldDeactivateFeature());
}

Routine EndlessChallengePlayFlow::AfterLevels(std::shared_ptr<ILevelAttempt> last) {
    const auto run = handler->LastRun();
    if (!last || !run) co_return;
    hasPlayed = true;
    EndlessRun played = *run;
    played.secondsPlayed = static_cast<int>(last->SecondsPlayed());
    // A player who left before his first shot isn't shown a result.
    if (played.movesUsed > 0)
        co_yield UIViewManager::Instance()
            .ShowView<EndlessChallengeEndView>(played.rows, handler->AllTimeHighestRow())
            .WaitForClose();
    handler->LogRun(played);
}
