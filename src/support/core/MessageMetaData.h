#pragma once

#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "levels/IMainProgression.h"
#include "shop/IPurchaseFlow.h"

namespace UserSupport {

// The player's situation, which is sent with each of his letters. It holds all that is known of him, so it is never
// logged.
Json CreateMetaData(const IAccount& account, const IUserSettings& settings, const IMainProgression& progression,
                    const InAppPurchase::IUser& payingUser, bool isHisGameHere);

}  // namespace UserSupport
