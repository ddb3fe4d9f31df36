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
#include "cloud/sync/UserSynchronization.h"
#include "content/UrlCaching.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "platform/ApplicationExit.h"
#include "platform/GameSessions.h"
#include "platform/MapPopupManager.h"
#include "platform/PushNotification.h"
#include "shop/IPurchaseFlow.h"
#include "support/Attachments.h"
#include "support/SupportUser.h"
#include "support/UserSupport.h"
#include "support/core/SupportServices.h"

struct UserSupportSystem {
    std::shared_ptr<UserSupport::IUserSupportViewControllerFactory> controllerFactory;
    std::shared_ptr<UserSupport::IConversations> conversations;
    std::shared_ptr<UserSupport::IUnreadMessages> unreadMessages;
    std::shared_ptr<UserSupport::IUser> user;
    std::shared_ptr<UserSupport::IAttachmentClaimerRegistry> claimerRegistry;
    std::shared_ptr<UserSupport::SupportServices> screenServices;  // for the screens of this room, and for tests
};
struct UserSupportSystemBuilder final
    : SystemBuilder<UserSupportSystem, RequestFactory, IAccount, IUserSettings, ICloudSynchronizer, IInventoryManager,
                    IMainProgression, InAppPurchase::IUser, PresentPlayer, IPushNotification, IMapPopupManager,
                    IUrlCacherFactory, IAnalytics, IApplicationLifeCycleEvents, ApplicationExit, IGameSessionManager,
                    IUserDeletion> {
    UserSupportSystem Build();
};
