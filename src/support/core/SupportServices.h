#pragma once

#include "content/UrlCaching.h"
#include "support/Conversations.h"
#include "support/SupportUser.h"
#include "support/core/ConversationRequests.h"
#include "support/game/Backups.h"
#include "support/game/Pictures.h"

namespace UserSupport {

// Raised when a message from outside tells of a new letter. Unread letters are loaded even without a screen. One that
// is open loads all letters.
class IPushNotificationHandler {
public:
    virtual ~IPushNotificationHandler() = default;
    Event<> NotificationReceived;
};

// What the screens need.
struct SupportServices {
    std::shared_ptr<IUser> user;
    std::shared_ptr<IConversations> conversations;
    std::shared_ptr<IUnreadMessages> unreadMessages;
    std::shared_ptr<IConversationRequests> requests;
    std::shared_ptr<IPushNotificationHandler> pushNotifications;
    std::shared_ptr<IUserSupportBackups> backups;
    std::shared_ptr<IImageUploader> imageUploader;
    std::shared_ptr<IUrlCacher> pictures;  // of letters
};

}  // namespace UserSupport
