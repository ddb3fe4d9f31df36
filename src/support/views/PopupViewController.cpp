#include "support/views/PopupViewController.h"

#include "support/views/ConversationViewController.h"
#include "support/views/SupportDialogs.h"

namespace UserSupport {

Routine PopupViewController::Run() {
    const IUnreadMessages& unread = *services.unreadMessages;
    if (unread.GetNumberOfUnreadMessagesAvailableOnServer() == 0) co_return;
    std::vector<Message> rewards = unread.GetMessagesWithContext(MessageContext::FACEBOOK);
    std::erase_if(rewards, [](const Message& letter) { return letter.GetUnclaimedAttachments().empty(); });
    if (!rewards.empty()) co_yield GiveRewards(std::move(rewards));
    if (unread.HasMessageWithDifferentContext(MessageContext::FACEBOOK))
        co_yield TellOfLetters();
    else
        FiberCtrl::Pool().Run(services.requests->SetRead({}));
}

Routine PopupViewController::GiveRewards(std::vector<Message> letters) {
    const auto view = UIViewManager::Instance().ShowView<ClaimEngagementRewardsView>(
        letters.front().GetTranslatedMessageBodyOrDefault());
    co_yield view.WaitForClose();
    if (view.ClosingNumber() == isConfirmed) co_yield ClaimGifts(services.requests, std::move(letters));
}

Routine PopupViewController::TellOfLetters() {
    const auto view = UIViewManager::Instance().ShowView<AvailableMessagesPopupView>();
    co_yield view.WaitForClose();
    if (view.ClosingNumber() == isConfirmed) co_yield std::make_shared<ConversationViewController>(services)->Run();
}

}  // namespace UserSupport
