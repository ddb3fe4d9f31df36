#pragma once

#include "liveops/endless/EndlessChallenge.h"
#include "map/EventMaps.h"

// One run after another: after each the player sees how far he came, and how the others stand.
class EndlessChallengePlayFlow final : public EventPlayFlow {
public:
    EndlessChallengePlayFlow(std::shared_ptr<EndlessChallengeHandler> handler, LevelProxy level)
        : EventPlayFlow(std::move(level)), handler(std::move(handler)) {}

    Routine Run() override;
    bool ConsumesNormalLives() const override { return false; }
    bool AllowRetries() const override { return false; }
    std::string GetLevelDescriptionForEndUser() const override;

protected:
    // Nothing to store here, since each row is stored as it is reached.
    void Ended(Outcome, const ILevelAttempt&) override {}
    Routine ShowEnd(std::shared_ptr<ILevelAttempt> attempt) override;
    Routine AfterLevels(std::shared_ptr<ILevelAttempt> last) override;

private:
    std::shared_ptr<EndlessChallengeHandler> handler;
    bool hasPlayed = false;
};
