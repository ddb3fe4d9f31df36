#include "support/views/ViewControllers.h"

#include "support/views/ConversationViewController.h"
#include "support/views/PopupViewController.h"
#include "support/views/SupportDialogs.h"
#include "ui/UIViewManager.h"

namespace UserSupport {

namespace {

class ViewControllerFactory final : public IUserSupportViewControllerFactory {
public:
    explicit ViewControllerFactory(SupportServices services) : services(std::move(services)) {}
    std::shared_ptr<IUIViewController> CreateConversationViewController() override {
        return std::make_shared<ConversationViewController>(services);
    }
    std::shared_ptr<IUIViewController> CreatePopupViewController() override {
        return std::make_shared<PopupViewController>(services);
    }

private:
    SupportServices services;
};

}  // namespace

std::shared_ptr<IUserSupportViewControllerFactory> MakeViewControllerFactory(SupportServices services) {
    return std::make_shared<ViewControllerFactory>(std::move(services));
}

Routine Celebrate(std::vector<ItemAmount> gifts) {
    co_yield UIViewManager::Instance().ShowView<UserSupportRewardView>(std::move(gifts)).WaitForClose();
}

}  // namespace UserSupport
