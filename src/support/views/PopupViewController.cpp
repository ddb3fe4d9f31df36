#include "support/views/PopupViewController.h"

#include "base/Text.h"
#include "platform/L.h"
#include "support/views/ConversationViewController.h"
#include "support/views/SupportDialogs.h"

namespace UserSupport {

Routine PopupViewController::Run() {
    if (services.unreadMessages->GetNumberOfUnreadMessagesAvailableOnServer() == 0) co_return;
    if (auto rewards = GetRewards(); !rewards.empty()) co_yield GiveRewards(std::move(rewards));
    if (services.unreadMessages->HasMessageWithDifferentContext(MessageContext::FACEBOOK))
        co_yield TellOfLetters();
    else if (GetRewards().empty())  // a reward that the player hasn't claimed is offered again
        FiberCtrl::Pool().Run(services.requests->SetRead({}));
}

std::vector<Message> PopupViewController::GetRewards() const {
    std::vector<Message> rewards = services.unreadMessages->GetMessagesWithContext(MessageContext::FACEBOOK);
    std::erase_if(rewards, [](const Message& letter) { return letter.GetUnclaimedAttachments().empty(); });
    return rewards;
}

Routine PopupViewController::GiveRewards(std::vector<Message> letters) {
    std::string text = letters.front().GetTranslatedMessageBodyOrDefault();
    if (Text::Trim(text).empty()) text = L::Get("There is a present for you!");
    const auto view = UIViewManager::Instance().ShowView<ClaimEngagementRewardsView>(std::move(text));
    co_yield view.WaitForClose();
    if (view.ClosingNumber() == isConfirmed) co_yield ClaimGifts(services.requests, std::move(letters));
}

Routine PopupViewController::TellOfLetters() {
    const auto view = UIViewManager::Instance().ShowView<AvailableMessagesPopupView>();
    co_yield view.WaitForClose();
    if (view.ClosingNumber() == isConfirmed) co_yield std::make_shared<ConversationViewController>(services)->Run();
}

}  // namespace UserSupport
