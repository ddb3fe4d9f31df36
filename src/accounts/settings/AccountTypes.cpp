#include "accounts/AccountTypes.h"

#include "accounts/FacebookSelectFriendsAndRequestView.h"
#include "accounts/Portraits.h"
#include "accounts/settings/SettingsDiffView.h"
#include "base/TypeRegistry.h"

void RegisterAccountTypes() {
    TypeRegistry::Add(MakeTypeModule<SettingsCard, UserSettingsProviderSettingsDiffView, PortraitsTextureDatabase,
                                     FacebookFriendSelectItem, FacebookSelectFriendsAndRequestView, RoundPicture,
                                     FacebookPortraitWithProgress>("accounts"));
}
