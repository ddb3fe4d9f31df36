#include "liveops/tournaments/star/StarSubmitter.h"

#include <algorithm>

namespace StarTournament {

// An earlier tournament takes no more stars, and nobody inherits another player's.
void StarSubmitter::DropThoseOfBefore() {
    const std::string id = handler->GetFeatureInstanceId();
    if (waiting->FeatureId != id || !player->Owns(waiting->Player)) waiting.Set({id, player->Id(), 0});
}

int StarSubmitter::StarsToSubmit() {
    DropThoseOfBefore();
    return waiting->UnsubmittedStars;
}

void StarSubmitter::AddStars(int stars) {
    DropThoseOfBefore();
    waiting->UnsubmittedStars += stars;
    waiting->Player = player->Id();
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
    const int stars = StarsToSubmit();
    if (stars < 1) co_return;
    const std::string id = waiting->FeatureId;
    const EnumeratorResult<Answer> answer;
    co_yield requests->SubmitStars(id, stars, priority, answer);
    if (!answer.value.IsSuccessful() || waiting->FeatureId != id) co_return;
    waiting->UnsubmittedStars = std::max(0, waiting->UnsubmittedStars - stars);  // others may have come meanwhile
    waiting.Save();
}

}  // namespace StarTournament
