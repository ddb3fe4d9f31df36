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

// A player who left before his first shot isn't shown a result.
Routine EndlessChallengePlayFlow::ShowEnd(std::shared_ptr<ILevelAttempt> attempt) {
    const auto run = handler->LastRun();
    if (!run || attempt->Stats().MovesUsed < 1) co_return;
    UIViewManager& views = UIViewManager::Instance();
    co_yield views.FadeCameraFrontFill(1);
    const auto view = views.ShowView<EndlessChallengeEndView>(run->rows, handler->AllTimeHighestRow());
    co_yield views.FadeCameraFrontFill(0);
    co_yield view.WaitForClose();
}

Routine EndlessChallengePlayFlow::AfterLevels(std::shared_ptr<ILevelAttempt> last) {
    if (!last || !handler->LastRun()) co_return;
    hasPlayed = true;
    handler->LogRun(*last);
}
