#pragma once

#include "map/MainLevelFlow.h"

// Switches to the view with the result of a won level, and waits for the player's choice.
class MainLevelVictory final : public IMainLevelVictory {
public:
    Routine ShowVictory(std::shared_ptr<ILevelAttempt> attempt,
                        EnumeratorResult<PostLevelPlayedAction> action) override;
};
