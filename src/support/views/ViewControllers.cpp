#include "support/views/ViewControllers.h"

#include "inventory/RewardView.h"
#include "ui/UIViewManager.h"

namespace UserSupport {

namespace {

// The screens come next.
class NoViewController final : public IUIViewController {
public:
    Routine Run() override { return {}; }
};

class ViewControllerFactory final : public IUserSupportViewControllerFactory {
public:
    std::shared_ptr<IUIViewController> CreateConversationViewController() override {
        return std::make_shared<NoViewController>();
    }
    std::shared_ptr<IUIViewController> CreatePopupViewController() override {
        return std::make_shared<NoViewController>();
    }
};

}  // namespace

std::shared_ptr<IUserSupportViewControllerFactory> MakeViewControllerFactory(SupportServices) {
    return std::make_shared<ViewControllerFactory>();
}

Routine Celebrate(std::vector<ItemAmount> gifts) {
    co_yield UIViewManager::Instance().ShowView<GenericRewardGridView>(std::move(gifts)).WaitForClose();
}

}  // namespace UserSupport
