#include "accounts/AccountTypes.h"

#include "accounts/FacebookLoginInfoView.h"
#include "accounts/Portraits.h"
#include "accounts/friends/FacebookSelectFriendsAndRequestView.h"
#include "accounts/settings/SettingsDiffView.h"
#include "accounts/unused/SocialPopups.h"
#include "accounts/views/AccountViews.h"
#include "base/TypeRegistry.h"
#include "inventory/InventoryTypes.h"

void RegisterAccountTypes() {
    RegisterInventoryTypes();
    TypeRegistry::Add(MakeTypeModule<SettingsCard, UserSettingsProviderSettingsDiffView, PortraitsTextureDatabase,
                                     FacebookFriendSelectItem, FriendList, FacebookSelectFriendsAndRequestView,
                                     RoundPicture, FacebookPortraitWithProgress>("accounts"));
    TypeRegistry::Add(
        MakeTypeModule<PlatformButton, PlatformBenefitsComponent, AuthenticationInfoView, LoginView, LogoutView,
                       AuthenticationResultView, MyAccountView, DeleteAccountConfirmationView, DeleteAccountResultView,
                       FacebookLoginInfoView, PlayWithFriendsView>("account views"));
}
