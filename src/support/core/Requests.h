#pragma once

#include <functional>

#include "cloud/client/RequestFactory.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/IAccount.h"
#include "platform/PushNotification.h"
#include "shop/IPurchaseFlow.h"
#include "support/SupportUser.h"
#include "support/core/ConversationRequests.h"
#include "support/core/ConversationStores.h"
#include "support/core/SupportServices.h"
#include "support/game/Gifts.h"

namespace UserSupport {

class ConversationRequests final : public IConversationRequests,
                                   public std::enable_shared_from_this<ConversationRequests> {
public:
    struct Services {
        std::shared_ptr<RequestFactory> factory;
        std::shared_ptr<Conversations> conversations;
        std::shared_ptr<UnreadMessages> unreadMessages;
        std::shared_ptr<IUser> user;
        std::shared_ptr<Gifts> gifts;
        std::shared_ptr<InAppPurchase::IUser> payingUser;
        std::function<Json()> createMetaData;  // facts about the player that go with each letter
    };
    ConversationRequests(Services services, IAccount& account)
        : services(std::move(services)),
          userChanged(account.userChanged.Subscribe([this](const std::optional<CloudUser>&) { Forget(); })) {}

    Routine LoadMessages(EnumeratorResult<RequestResult> result) override;
    Routine SubmitMessage(std::string text, std::vector<UserSupportFileAttachmentDTO> files,
                          EnumeratorResult<RequestResult> result) override;
    Routine SetRead(EnumeratorResult<RequestResult> result) override;
    Routine Claim(std::vector<Message> messages, EnumeratorResult<RequestResult> result) override;
    Routine BackupDismissed(Message message, EnumeratorResult<RequestResult> result) override;

    // Asks for new letters while no screen is open.
    Routine CheckNews();

private:
    void Forget();
    Routine Load(EnumeratorResult<RequestResult> result);
    Routine CheckUnread(EnumeratorResult<RequestResult> result);
    Routine ClaimMessage(Message message, EnumeratorResult<RequestResult> result);
    Routine ClaimAdsOff(std::string messageId);
    void AddGifts(EnumeratorResult<RequestResult> result);
    void KeepSupported(std::vector<Message>& messages) const;

    std::ptrdiff_t CountLetters(const UserSupportMessageCreateDTO& like) const;

    Services services;
    int claims = 0;  // the number of claims that are running
    // How many players there have been since the start; answers to requests of an earlier one are dropped.
    int players = 0;
    bool hasLetters = false;  // whether the present player's were loaded
    Subscription userChanged;
};

// Asks for unread letters in each new session.
class UserSupportSynchronizer final : public CloudSynchronizable<void> {
public:
    explicit UserSupportSynchronizer(std::shared_ptr<ConversationRequests> requests) : requests(std::move(requests)) {}
    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }
    Routine Synchronize() override { return requests->CheckNews(); }

private:
    std::shared_ptr<ConversationRequests> requests;
};

// Recognizes the messages from outside that tell of a letter.
class PushNotificationHandler final : public IPushNotificationHandler {
public:
    explicit PushNotificationHandler(std::shared_ptr<IPushNotification> push);

private:
    std::shared_ptr<IPushNotification> push;
    Subscription received;
};

}  // namespace UserSupport
