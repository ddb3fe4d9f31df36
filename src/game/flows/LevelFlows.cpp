#include "game/flows/LevelFlows.h"

#include "boot/FlowStack.h"
#include "levelplay/screen/PauseView.h"
#include "ui/UIViewManager.h"

namespace {

class LostLevelFlow final : public IFlow, public std::enable_shared_from_this<LostLevelFlow> {
public:
    LostLevelFlow(GameView& view, std::shared_ptr<LevelSession> session) : view(&view), session(std::move(session)) {}
    Routine Run() override {
        // Somebody may take the screen away meanwhile.
        if (view) co_yield view->WaitForBoardEffects();
        if (view) co_yield view->savedKittens->WaitForAllLanded();
        session->SetState(LevelSessionState::Failed);
    }
    void OnExit() override {}

private:
    Handle<GameView> view;
    std::shared_ptr<LevelSession> session;
};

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
    return std::make_shared<LostLevelFlow>(view, std::move(session));
}
std::shared_ptr<IFlow> LevelFlows::CreateDeathTriggeredFlow(GameView& view, std::shared_ptr<LevelSession> session) {
    return std::make_shared<LostLevelFlow>(view, std::move(session));
}
std::shared_ptr<IFlow> LevelFlows::CreatePauseFlow(std::shared_ptr<LevelSession> session) {
    return std::make_shared<PauseMenuFlow>(std::move(session));
}
