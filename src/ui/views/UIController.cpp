#include "ui/UIController.h"

#include "ui/views/TellOthers.h"

Routine IUIController::WaitForResult(UIViewState state, EnumeratorResult<std::any> result) {
    co_yield state.WaitForClose();
    result.value = state.ClosingResult();
}

namespace {

Routine CloseAllViews(UIViewManager* manager) {
    manager->CloseAll();
    co_return;
}

}  // namespace

UIController::UIController(UIViewManager& viewManager, IFullScreenManager& fullScreenManager)
    : viewManager(viewManager) {
    // The view manager outlives the controllers, which are made for one run of the game.
    appearing = viewManager.onViewWillAppear.Subscribe([this](UIView& view) { TellOthers(ViewCreated, view); });
    leaving = viewManager.onViewWillRelease.Subscribe([this](UIView& view) { TellOthers(ViewDestroyed, view); });
    disappearing =
        viewManager.viewWillDisappear.Subscribe([this](UIView& view) { TellOthers(ViewWillDisappear, view); });
    fullScreenManager.midChange.Register(
        [manager = &viewManager](std::shared_ptr<ChangeInfo>) { return CloseAllViews(manager); });
}
