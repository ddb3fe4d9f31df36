#pragma once

#include "support/Conversations.h"

namespace UserSupport {

class Conversations final : public IConversations {
public:
    const std::vector<Message>& GetMessages() const override { return messages; }
    std::vector<Message> GetMessagesWithGifts() const override;
    std::optional<Message> GetPendingBackup() const override;

    void Set(std::vector<Message> loaded) {
        messages = std::move(loaded);
        Loaded.Raise();
    }

private:
    std::vector<Message> messages;
};

class UnreadMessages final : public IUnreadMessages {
public:
    const std::vector<Message>& GetNewMessagesAvailableOnServer() const override { return messages; }

    void SetNewMessagesAvailable(std::vector<Message> available) {
        messages = std::move(available);
        NewMessagesAvailable.Raise();
    }

private:
    std::vector<Message> messages;
};

}  // namespace UserSupport
