#include "accounts/unused/SocialPopups.h"

#include "accounts/friends/FacebookSelectFriendsAndRequestView.h"
#include "accounts/views/PlatformButton.h"
#include "boot/ManagerRepository.h"
#include "platform/Configuration.h"
#include "runtime/FiberCtrl.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/UIViewManager.h"

namespace {

constexpr std::string_view wasShown = "HasShownFacebookLoginPopupInLevelResultScreen",
                           lastShown = "LastShowedFacebookLoginPopupInLevelResultScreen",
                           timeFormat = "yyyy-MM-dd HH:mm:ss";

Routine LogInAndClose(Handle<PlayWithFriendsView> view) {
    co_yield ManagerRepository::Get<IAccount>()->DoLogin("facebook", {});
    if (view) view->Close(0);
}

Routine ShowPlayWithFriends() { co_yield UIViewManager::Instance().ShowView<PlayWithFriendsView>().WaitForClose(); }

// The next time is counted from the end, also when the player has sent none.
Routine OfferToSendLives(std::shared_ptr<SendLivesAtStartManager> timer) {
    co_yield UIViewManager::Instance()
        .ShowView<FacebookSelectFriendsAndRequestView>(AskFriends::Purpose::GiftLives, true)
        .WaitForClose();
    timer->ResetTimer();
}

}  // namespace

// ---- Signing in

void PlayWithFriendsView::Describe(Description<PlayWithFriendsView>& type) {
    type.Extends<UIView>()
        .Field("connectButton", &PlayWithFriendsView::connectButton)
        .Message("Dismiss", &UIView::CloseWith<0>)
        .Message("ButtonFacebookLoginClicked", &PlayWithFriendsView::ButtonFacebookLoginClicked);
}

void PlayWithFriendsView::ViewLoad(const ViewParameters&) {
    connectButton->GetInstance<PlatformButton>()->Initialize(AuthenticationType::Login, "facebook");
}

void PlayWithFriendsView::ButtonFacebookLoginClicked() { FiberCtrl::Pool().Run(LogInAndClose(this)); }

int PlayWithFriendsPopup::LevelRequired() const {
    return configuration->GetConfig<FacebookNotification>()->LevelRequiredForPlayWithFriendsView;
}

bool PlayWithFriendsPopup::ShouldShow() const {
    return LevelRequired() > 0 && !account->IsUserLoggedIn() &&
           progression->GetFarthestUnlockedLevelIndex() >= LevelRequired();
}

void PlayWithFriendsPopup::TryShowPopup(int, MapPopupFlow& flow) {
    if (ShouldShow()) flow.AddInvitation(ShowPlayWithFriends());
}

bool PlayWithFriendsPopup::ShouldShowInResultView() const {
    if (LevelRequired() < 1 || account->IsUserLoggedIn()) return false;
    if (!VantrelPlayerPrefs::GetBool(wasShown)) return true;
    const DateTime last = DateHelper::GetDateTimeFromString(VantrelPlayerPrefs::GetString(lastShown), timeFormat);
    return (clock->UtcNow() - last).TotalDays() >= 7 && ShouldShow();
}

Routine PlayWithFriendsPopup::ShowInResultView() {
    VantrelPlayerPrefs::SetString(lastShown, clock->UtcNow().Format(timeFormat));
    VantrelPlayerPrefs::SetBool(wasShown, true);
    co_yield ShowPlayWithFriends();
}

// ---- Sending lives

void SendLivesToFriendsPopup::TryShowPopup(int, MapPopupFlow& flow) {
    if (profile->IsSessionValid() && timer->CanShowSendLivesAtStart()) flow.AddInvitation(OfferToSendLives(timer));
}
