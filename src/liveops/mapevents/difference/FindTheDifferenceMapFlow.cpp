#include "liveops/mapevents/difference/FindTheDifferenceMapFlow.h"

#include "liveops/mapevents/difference/Views.h"
#include "ui/UIViewManager.h"

Routine FindTheDifferenceMapFlow::Run() {
    using enum FindTheDifferenceGameView::FindTheDifferenceGameResult;
    const std::string id = manager->RunningId();
    puzzle.metaData = manager->GetInstanceMetaData();
    if (!puzzle.metaData || puzzle.metaData->Puzzles.empty()) co_return;
    const std::size_t count = puzzle.metaData->Puzzles.size();

    co_yield screen->Push(shared_from_this());
    auto result = QuitGame;
    while (true) {
        const Handle<FindTheDifferenceGameView> view(UIViewManager::Instance().FindView<FindTheDifferenceGameView>());
        while (view && view->Result() == InProgress) co_yield NextFrame{};
        result = view ? view->Result() : QuitGame;
        if (result != WinGame) break;
        if (++puzzle.currentPuzzleIndex == count) break;
        co_yield view->LetResultSinkIn();
        UIViewManager::Instance().FadeAndSwitchView<FindTheDifferenceGameView>(true, puzzle);
        co_yield UIViewManager::Instance().WaitForFadeAndSwitch();
    }
    // Stored before the player sees the result, since he may close the game now.
    if (result == WinGame) manager->Complete(id);
    if (const auto* view = UIViewManager::Instance().FindView<FindTheDifferenceGameView>())
        co_yield view->LetResultSinkIn();
    co_yield screen->Pop();
    if (result == LoseGame)
        co_yield UIViewManager::Instance().ShowView<FindTheDifferenceFailedView>(puzzle.metaData).WaitForClose();
}

Routine FindTheDifferenceMapFlow::ScreenAcquired() {
    UIViewManager::Instance().ShowView<FindTheDifferenceGameView>(puzzle);
    return {};
}

void FindTheDifferenceMapFlow::ScreenLost() {
    if (auto* view = UIViewManager::Instance().FindView<FindTheDifferenceGameView>()) view->Close(0);
}
