// The help desk: players write to the people behind the game, are answered, and get back what they have lost.
#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/UserSettings.h"
#include "content/UrlCaching.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "platform/ApplicationExit.h"
#include "platform/MapPopups.h"
#include "platform/PushNotification.h"
#include "runtime/FiberCtrl.h"
#include "shop/IPurchaseFlow.h"
#include "support/Attachments.h"
#include "support/Conversations.h"
#include "support/SupportUser.h"
#include "support/core/SupportServices.h"

namespace UserSupport {

// A screen of the help desk, with everything that happens on it.
class IUIViewController {
public:
    virtual ~IUIViewController() = default;
    virtual Routine Run() = 0;  // ends when the player has left it
    void ShowView() { FiberCtrl::Pool().Run(Run(), true); }
};

class IUserSupportViewControllerFactory {
public:
    virtual ~IUserSupportViewControllerFactory() = default;
    virtual std::shared_ptr<IUIViewController> CreateConversationViewController() = 0;
    // What the player is told of unread letters on the map: rewards first, then that there are others.
    virtual std::shared_ptr<IUIViewController> CreatePopupViewController() = 0;
};

}  // namespace UserSupport

struct UserSupportSystem {
    std::shared_ptr<UserSupport::IUserSupportViewControllerFactory> controllerFactory;
    std::shared_ptr<UserSupport::IConversations> conversations;
    std::shared_ptr<UserSupport::IUnreadMessages> unreadMessages;
    std::shared_ptr<UserSupport::IUser> user;
    std::shared_ptr<UserSupport::IAttachmentClaimerRegistry> claimerRegistry;
    std::shared_ptr<UserSupport::SupportServices> screenServices;  // for the screens of this room, and for tests
};
class UserSupportSystemBuilder final
    : public SystemBuilder<UserSupportSystem, RequestFactory, IAccount, IUserSettings, ICloudSynchronizer,
                           IInventoryManager, IMainProgression, InAppPurchase::IUser, PresentPlayer, IPushNotification,
                           IMapPopupManager, IUrlCacherFactory, IAnalytics, IApplicationLifeCycleEvents,
                           ApplicationExit, IGameSessionManager> {
public:
    using SystemBuilder::SystemBuilder;
    UserSupportSystem Build() override;
};
