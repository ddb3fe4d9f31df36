#include "game/flows/LevelFlows.h"

#include "levelplay/flow/PauseMenu.h"
#include "lobby/LivesViews.h"
#include "lobby/offers/DeathTriggered.h"
#include "lobby/offers/OutOfMoves.h"
#include "ui/UIViewManager.h"

std::shared_ptr<IFlow> LevelFlows::CreateOutOfMovesFlow(GameView& view, std::shared_ptr<LevelSession> session) {
    return std::make_shared<OutOfMovesFlow>(offers, &view, std::move(session));
}
std::shared_ptr<IFlow> LevelFlows::CreateDeathTriggeredFlow(GameView& view, std::shared_ptr<LevelSession> session) {
    return std::make_shared<DeathTriggeredFlow>(offers, &view, std::move(session));
}
std::shared_ptr<IFlow> LevelFlows::CreatePauseFlow(std::shared_ptr<LevelSession> session) {
    return std::make_shared<PauseMenuFlow>(std::move(session), offers.consequences);
}

Routine LevelFlows::ShowOutOfLivesView(bool isTournament, EnumeratorResult<bool> didCancel) {
    const auto offer = UIViewManager::Instance().ShowView<NoMoreLivesView>(isTournament);
    co_yield offer.WaitForClose();
    didCancel.value = offer.ClosingNumber() != 1;
}
