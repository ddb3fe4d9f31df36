#include "game/flows/LevelFlows.h"

#include "boot/FlowStack.h"
#include "levelplay/screen/PauseView.h"
#include "map/hud/lives/LivesViews.h"
#include "map/offers/DeathTriggered.h"
#include "map/offers/OutOfMoves.h"
#include "ui/UIViewManager.h"

namespace {

class PauseMenuFlow final : public IFlow, public std::enable_shared_from_this<PauseMenuFlow> {
public:
    explicit PauseMenuFlow(std::shared_ptr<LevelSession> session) : session(std::move(session)) {}
    Routine Run() override {
        if (UIViewManager::Instance().FindView<PauseView>()) co_return;
        const auto pause = UIViewManager::Instance().ShowView<PauseView>();
        co_yield pause.WaitForClose();
        if (pause.ClosingNumber() == 1 && session->SessionState() == LevelSessionState::Playing)
            session->SetState(LevelSessionState::Abandoned);
    }
    void OnExit() override {}

private:
    std::shared_ptr<LevelSession> session;
};

}  // namespace

std::shared_ptr<IFlow> LevelFlows::CreateOutOfMovesFlow(GameView& view, std::shared_ptr<LevelSession> session) {
    return std::make_shared<OutOfMovesFlow>(offers, &view, std::move(session));
}
std::shared_ptr<IFlow> LevelFlows::CreateDeathTriggeredFlow(GameView& view, std::shared_ptr<LevelSession> session) {
    return std::make_shared<DeathTriggeredFlow>(offers, &view, std::move(session));
}
std::shared_ptr<IFlow> LevelFlows::CreatePauseFlow(std::shared_ptr<LevelSession> session) {
    return std::make_shared<PauseMenuFlow>(std::move(session));
}

Routine LevelFlows::ShowOutOfLivesView(bool isTournament, EnumeratorResult<bool> didCancel) {
    const auto offer = UIViewManager::Instance().ShowView<NoMoreLivesView>(isTournament);
    co_yield offer.WaitForClose();
    didCancel.value = offer.ClosingNumber() != 1;
}
