#include "support/views/MessagesBadgeBehaviour.h"

#include <algorithm>

#include "boot/ManagerRepository.h"

namespace UserSupport {

void MessagesBadgeBehaviour::Describe(Description<MessagesBadgeBehaviour>& type) {
    type.Extends<Component>()
        .Field("badge", &MessagesBadgeBehaviour::badge)
        .Field("label", &MessagesBadgeBehaviour::label);
}

void MessagesBadgeBehaviour::Started() {
    badge->SetActive(false);
    unreadMessages = ManagerRepository::Find<IUnreadMessages>();
    conversations = ManagerRepository::Find<IConversations>();
    if (!unreadMessages || !conversations) return;
    const auto displayWaiting = [this] { Display(unreadMessages->GetNewMessagesAvailableOnServer().size()); };
    newsAvailable = unreadMessages->NewMessagesAvailable.Subscribe(displayWaiting);
    loaded = conversations->Loaded.Subscribe([this] {
        const auto count = std::ranges::count_if(conversations->GetMessages(), std::not_fn(&Message::IsRead));
        Display(static_cast<std::size_t>(count));
    });
    displayWaiting();
}

// Shows the number of unread letters. Rewards are counted, but don't show the badge by themselves, because the map
// offers them.
void MessagesBadgeBehaviour::Display(std::size_t count) {
    badge->SetActive(count > 0 && unreadMessages->HasMessageWithDifferentContext(MessageContext::FACEBOOK));
    label->SetText(std::to_string(count));
}

}  // namespace UserSupport
