#include "ui/UIController.h"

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
    viewManager.onViewWillAppear.SubscribeForever([this](UIView& view) { ViewCreated.Raise(view); });
    viewManager.onViewWillRelease.SubscribeForever([this](UIView& view) { ViewDestroyed.Raise(view); });
    viewManager.viewWillDisappear.SubscribeForever([this](UIView& view) { ViewWillDisappear.Raise(view); });
    fullScreenManager.midChange.Register(
        [manager = &viewManager](std::shared_ptr<ChangeInfo>) { return CloseAllViews(manager); });
}
