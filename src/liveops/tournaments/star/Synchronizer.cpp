#include "liveops/tournaments/star/Synchronizer.h"

namespace StarTournament {

Synchronizer::Synchronizer(IFeatureManager& features, std::shared_ptr<StarTournamentFeatureHandler> handler,
                           std::shared_ptr<CloudRequests> requests, std::shared_ptr<PresentClaims> prizes,
                           IAccount& account)
    : handler(std::move(handler)), requests(std::move(requests)), prizes(std::move(prizes)) {
    userChanged = account.userChanged.Subscribe([this](const auto&) {
        fiber->Terminate();
        Forget();
    });
    scheduleUpdated = features.OnFeatureListUpdated.Subscribe([this] {
        if (this->handler->ShouldActivate()) fiber->Start(Run(false));
    });
}

void Synchronizer::Synchronize(bool isInteractive) {
    if (handler->IsFeatureEnabled() && (isInteractive || !IsSynchronizing())) fiber->Start(Run(isInteractive));
}

Routine Synchronizer::Run(bool isInteractive) {
    if (handler->ShouldActivate()) {
        const std::string id = handler->GetFeatureInstanceId();
        const EnumeratorResult<Answer> joined;
        co_yield requests->Join(id, joined);
        if (joined.value.IsSuccessful() && handler->GetFeatureInstanceId() == id) handler->Activate();
    }
    if (!isInteractive && ended.AreAvailable()) co_return;

    const EnumeratorResult<Answer> unclaimed, standings;
    co_yield requests->GetPastUnclaimed(isInteractive ? RequestPriority::Interactive : RequestPriority::Default,
                                        unclaimed);
    std::string id = unclaimed.value.IsSuccessful() ? unclaimed.value.featureId : "";
    if (const auto asked = prizes->Open(); !asked.empty())
        id = asked.front();  // the backend counts this prize as claimed, so it wouldn't name it
    if (handler->HasActiveFeature()) {
        const std::string present = handler->GetFeatureInstanceId();
        if (handler->ShouldDeactivate())
            id = present;
        else if (id == present)
            co_return;  // the backend's clock is a few seconds ahead, so the player doesn't see the end yet
    }
    if (id.empty()) co_return;
    co_yield requests->GetStandings(id, standings);
    if (standings.value.IsSuccessful()) ended = Results(standings.value);
    if (standings.value.returnCode != ReturnCode::NotFound) co_return;
    // There are no results and no prize to ask for any more, so it makes room for the next one. A player who has tapped
    // its button is told first.
    prizes->Forget(id);
    if (!isInteractive && id == handler->GetFeatureInstanceId()) handler->Deactivate();
}

}  // namespace StarTournament
