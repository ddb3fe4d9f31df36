#include "liveops/tournaments/star/StarSubmitter.h"

#include <algorithm>

namespace StarTournament {

void StarSubmitter::TakeOwn() {
    UnsubmittedStarsData& own = *waiting;
    if (!player->Owns(own.Player)) {
        auto& others = waiting->Others;
        if (own.UnsubmittedStars > 0) others.push_back(own);
        own = {};
        const auto his = std::ranges::find_if(
            others, [this](const UnsubmittedStarsData& stars) { return player->Owns(stars.Player); });
        if (his != others.end()) {
            own = *his;
            others.erase(his);
        }
        waiting.Save();
    }
    own.Player = player->Mark();  // includes stars from before the player signed in
    const std::string id = handler->GetFeatureInstanceId();
    if (own.FeatureId == id || id.empty()) return;  // perhaps only the clock says that it is over
    own = {id, own.Player};                         // stars can't be sent to an earlier tournament any more
    waiting.Save();
}

int StarSubmitter::StarsToSubmit() {
    TakeOwn();
    return waiting->UnsubmittedStars;
}

void StarSubmitter::AddStars(int stars) {
    TakeOwn();
    waiting->UnsubmittedStars += stars;
    waiting.Save();
}

void StarSubmitter::SubmitStars(bool isInteractive) {
    if (!IsSubmitting()) fiber->Start(Submit(isInteractive ? RequestPriority::Interactive : RequestPriority::Default));
}

Routine StarSubmitter::SubmitAll() {
    while (IsSubmitting()) co_yield NextFrame{};
    co_yield Submit(RequestPriority::Interactive);
}

Routine StarSubmitter::Submit(RequestPriority priority) {
    if (StarsToSubmit() < 1) co_return;
    const std::string id = waiting->FeatureId;
    const EnumeratorResult<Answer> standings, answer;
    co_yield requests->GetStandings(id, standings);
    // The player has no place yet: another one has begun here, or he has deleted his account since.
    if (standings.value.IsSuccessful() && !standings.value.own) {
        if (player->IsAway()) co_return;  // his account may have one
        co_yield requests->Join(id, standings);
    }
    if (!standings.value.IsSuccessful() || StarsToSubmit() < 1 || waiting->FeatureId != id) co_return;
    const int before = standings.value.own ? standings.value.own->Stars : 0;
    if (waiting->Sent > 0 && before >= waiting->Before + waiting->Sent) waiting->UnsubmittedStars -= waiting->Sent;
    const int stars = waiting->Sent = waiting->UnsubmittedStars;
    waiting->Before = before;
    waiting.Save();
    if (stars < 1) co_return;
    co_yield requests->SubmitStars(id, stars, priority, answer);
    if (!answer.value.IsSuccessful() || waiting->FeatureId != id) co_return;
    // The player may have gained more stars meanwhile.
    waiting->UnsubmittedStars = std::max(0, waiting->UnsubmittedStars - stars);
    waiting->Sent = 0;
    waiting.Save();
}

}  // namespace StarTournament
