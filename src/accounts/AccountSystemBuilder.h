// Who the player is, and how he signs in and out. Others know only IAccount.
#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/FriendsCache.h"
#include "cloud/sync/FriendsSynchronization.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/ProfileSynchronization.h"
#include "cloud/sync/UserSynchronization.h"
#include "ui/Dialogs.h"

struct AccountSystem {
    std::shared_ptr<IAccount> account;
};
struct AccountSystemBuilder final
    : SystemBuilder<AccountSystem, IDeviceCache, IDeviceRegistrator, IExternalAccountRepository, IUserCache,
                    IUserEvents, IUserRegistrator, IUserState, IFriendsCache, IFriendsEvents, IFriendsDataDownloader,
                    IProfileAccess, IUserDeletion, IDeviceState, ISpinnerViewController, IBasicDialogViewController,
                    IAnalytics> {
    AccountSystem Build();
};
