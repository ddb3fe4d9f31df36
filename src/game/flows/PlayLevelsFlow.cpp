#include "game/flows/PlayLevelsFlow.h"

#include "base/Text.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/screen/LevelEndView.h"
#include "levelplay/screen/PauseView.h"
#include "levels/LevelDatabase.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIViewManager.h"

namespace {

// Only between two turns, and not twice.
Routine Pause(std::shared_ptr<LevelSession> session) {
    if (session->SessionState() != LevelSessionState::Playing || session->IsTurnResolving || UIViewManager::Instance().FindView<PauseView>()) co_return;
    const auto pause = UIViewManager::Instance().ShowView<PauseView>();
    co_yield pause.WaitForClose();
    if (pause.ClosingNumber() == 1 && session->SessionState() == LevelSessionState::Playing) session->SetState(LevelSessionState::Abandoned);
}

}  // namespace

LevelProxy PlayLevelsFlow::NextLevel() {
    const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase("Main");
    LevelProxy level = database->GetLevel(0);
    while (level.IsCompleted() && level.NextLevel().IsValid()) level = level.NextLevel();
    return level;
}

Routine PlayLevelsFlow::Run() {
    if (const LevelProxy first("Main", {firstLevel - 1}); first.IsValid()) co_yield PlayLevel(first);
    while (true) co_yield PlayLevel(NextLevel());
}

Routine PlayLevelsFlow::PlayLevel(LevelProxy level) {
    const auto session = std::make_shared<LevelSession>(level);
    const auto view = UIViewManager::Instance().ShowView<GameView>(session);
    const Subscription paused = view->OnPauseButtonClicked.Subscribe([session] { FiberCtrl::Pool().Run(Pause(session)); });
    while (session->SessionState() == LevelSessionState::Playing || session->SessionState() == LevelSessionState::ReadyForAftermath) co_yield NextFrame{};

    if (session->SessionState() == LevelSessionState::Completed) {
        level.SaveSessionAccomplishment(session->Points());
    } else if (session->SessionState() != LevelSessionState::Abandoned) {
        co_yield view->WaitForBoardEffects();
        session->SetState(LevelSessionState::Failed);
    }
    if (session->SessionState() != LevelSessionState::Abandoned) co_yield ShowEnd(session);
    view->Close();
    co_yield view.WaitForClose();
}

Routine PlayLevelsFlow::ShowEnd(std::shared_ptr<LevelSession> session) {
    const bool isWon = session->SessionState() == LevelSessionState::Completed;
    const std::string title = isWon ? Text::Fill(L::Get("Level {0}"), {session->Level().DisplayName()}) : L::Get(session->IsDeathTriggered() ? "Ouch!" : "Out of bubbles");
    const std::string text = isWon ? Text::Fill(L::Get("{0} points"), {L::FormatNumber(session->Points())}) : L::Get("So close! The cats are waiting for you.");
    const auto dialog = UIViewManager::Instance().ShowView<LevelEndView>(title, text, isWon ? session->Stats().StarsAchieved() : -1, L::Get(isWon ? "Next" : "Try again"));
    co_yield dialog.WaitForClose();
}
