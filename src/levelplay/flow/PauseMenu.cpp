#include "levelplay/flow/PauseMenu.h"

#include "base/Text.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

namespace {

// Closes the view when the waiting routine ends, as it does when the level is closed.
OnExit CloseAtEnd(Handle<UIView> view) {
    return {[view] {
        if (UIViewManager::Exists() && view) view->Close(0);
    }};
}

}  // namespace

void PauseMenuView::Describe(Description<PauseMenuView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &PauseMenuView::dialog)
        .Field("objectiveText", &PauseMenuView::objectiveText)
        .Message("DismissButton", &PauseMenuView::DismissButton)
        .Message("GoToMapButton", &PauseMenuView::GoToMapButton);
}

void QuitLevelView::Describe(Description<QuitLevelView>& type) {
    type.Extends<ViewWithConsequences>()
        .Field("goalsLeftLabel", &QuitLevelView::goalsLeftLabel)
        .Message("DismissButton", &QuitLevelView::DismissButton)
        .Message("ContinueButton", &QuitLevelView::ContinueButton);
}

Routine PauseMenuFlow::Run() {
    if (UIViewManager::Instance().FindView<PauseMenuView>()) co_return;
    const EnumeratorResult<bool> quits;
    co_yield ShowMenu(quits);
    // A player who leaves before his first shot keeps his life, so he isn't asked.
    if (quits.value && session->MovesUsed() > 0 && consequences->WillAnyShow()) co_yield AskToQuit(quits);
    if (quits.value && session->SessionState() == LevelSessionState::Playing)
        session->SetState(LevelSessionState::Abandoned);
}

// Shows the menu. If something other than the player closes it, or the question after it, the level goes on.
Routine PauseMenuFlow::ShowMenu(EnumeratorResult<bool> goesToMap) {
    goesToMap.value = false;
    const auto menu = UIViewManager::Instance().ShowView<PauseMenuView>();
    co_yield CloseAtEnd(menu.View());
    menu->SetLevelDisplayName(Text::Fill(L::Get("Level {0}"), {session->Level().DisplayName()}));
    menu->SetObjectiveText(session->Level().Goal("Save the Critters!"));
    const auto dismissed = menu->DismissButtonClicked.Subscribe([menu] { menu->Close(0); });
    const auto left = menu->GoToMapButtonClicked.Subscribe([menu, goesToMap] {
        goesToMap.value = true;
        menu->Close(0);
    });
    co_yield menu.WaitForClose();
}

Routine PauseMenuFlow::AskToQuit(EnumeratorResult<bool> quits) {
    quits.value = false;
    const Handle<QuitLevelView> view = UIViewManager::Instance().ShowView<QuitLevelView>().View();
    co_yield CloseAtEnd(view);
    view->SetGoalsLeft(
        Text::Fill(L::Get("You have {0} bubbles left!"), {std::to_string(session->BallQueue().BallsLeft())}));
    bool isClosed = false;
    const auto stayed = view->DismissButtonClicked.Subscribe([&isClosed] { isClosed = true; });
    const auto left = view->ContinueButtonClicked.Subscribe([&isClosed, quits] {
        if (!std::exchange(isClosed, true)) quits.value = true;
    });
    co_yield consequences->Show(view);
    while (!isClosed && view && !view->IsClosing()) co_yield NextFrame{};
    co_yield consequences->Close(view, !quits.value);
}
