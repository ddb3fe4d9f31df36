#include "accounts/AccountTypes.h"

#include "accounts/FacebookLoginInfoView.h"
#include "accounts/FacebookSelectFriendsAndRequestView.h"
#include "accounts/Portraits.h"
#include "accounts/settings/SettingsDiffView.h"
#include "accounts/views/AccountViews.h"
#include "base/TypeRegistry.h"
#include "inventory/InventoryTypes.h"

void RegisterAccountTypes() {
    RegisterInventoryTypes();
    TypeRegistry::Add(MakeTypeModule<SettingsCard, UserSettingsProviderSettingsDiffView, PortraitsTextureDatabase,
                                     FacebookFriendSelectItem, FacebookSelectFriendsAndRequestView, RoundPicture,
                                     FacebookPortraitWithProgress>("accounts"));
    TypeRegistry::Add(MakeTypeModule<PlatformButton, PlatformBenefitsComponent, AuthenticationInfoView, LoginView,
                                     LogoutView, AuthenticationResultView, MyAccountView, DeleteAccountConfirmationView,
                                     DeleteAccountResultView, FacebookLoginInfoView>("account views"));
}
