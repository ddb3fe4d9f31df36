#pragma once

#include "boot/ManagerRepository.h"
#include "levelplay/flow/PlayLevelImplementation.h"
#include "lobby/offers/LevelOffers.h"

// What interrupts a level: the pause, and what is offered when the last ball is gone or death was set free; and before
// it, when there are no lives.
class LevelFlows final : public IPlayLevelControllersFactory {
public:
    std::shared_ptr<IFlow> CreateOutOfMovesFlow(GameView& view, std::shared_ptr<LevelSession> session) override;
    std::shared_ptr<IFlow> CreateDeathTriggeredFlow(GameView& view, std::shared_ptr<LevelSession> session) override;
    std::shared_ptr<IFlow> CreatePauseFlow(std::shared_ptr<LevelSession> session) override;
    Routine ShowOutOfLivesView(bool isTournament, EnumeratorResult<bool> didCancel) override;

private:
    const LevelOfferServices offers = *ManagerRepository::Get<LevelOfferServices>();
};
