#include "accounts/views/AccountViews.h"

#include "accounts/Portraits.h"
#include "platform/L.h"

void MyAccountView::Describe(Description<MyAccountView>& type) {
    type.Extends<ChoiceView>()
        .Field("nameLabel", &MyAccountView::nameLabel)
        .Field("platformButton", &MyAccountView::platformButton)
        .Field("portrait", &MyAccountView::portrait)
        .Message("DeleteAccountButtonClicked", &MyAccountView::DeleteAccountButtonClicked);
}

void MyAccountView::ViewLoad(const ViewParameters&) {
    const auto* user = Parameter<CloudUser>(0);
    const auto* type = Parameter<std::string>(1);
    if (!user || !type) return;
    nameLabel->SetText(user->displayName.empty() ? L::Get("You") : user->displayName);
    portrait->GetInstance<FacebookPortraitWithProgress>()->ShowSelf();
    platformButton->GetInstance<PlatformButton>()->Initialize(AuthenticationType::Logout, *type);
}

void DeleteAccountConfirmationView::Describe(Description<DeleteAccountConfirmationView>& type) {
    type.Extends<ChoiceView>()
        .Message("CloseButtonClicked", &UIView::CloseWith<0>)
        .Message("ConfirmButtonClicked", &UIView::CloseWith<isConfirmed>);
}

void DeleteAccountResultView::ViewLoad(const ViewParameters&) {
    const auto* given = Parameter<DeleteUserResponse>(0);
    if (!given || given->deleteUserSucceeded)
        Tell(true, L::Get("Goodbye!"), L::Get("Account data has been deleted."),
             L::Get("Your progress stays on this device."));
    else
        Tell(false, L::Get("Oh no!"),
             given->logoutSucceeded
                 ? L::Get("Failed to delete account data. You had been logged out.")
                 : L::Get("Failed to delete account data. Please try again later or contact user support."),
             L::Get("Your progress is safe on this device."));
}
