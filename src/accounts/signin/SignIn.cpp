#include "accounts/SignIn.h"

#include "boot/ManagerRepository.h"
#include "cloud/sync/UserSettings.h"
#include "platform/L.h"
#include "ui/Dialogs.h"
#include "ui/UIView.h"

namespace {

// Empty when there is none.
std::string SupportedPlatform(const IAccount& account) {
    for (const char* platform : {"facebook", "apple"}) {
        if (account.IsPlatformSupported(platform)) return platform;
    }
    return "";
}

}  // namespace

bool SignIn::IsOffered(const IAccount& account) { return !SupportedPlatform(account).empty(); }

Routine SignIn::InOrOut(std::shared_ptr<IAccount> account) {
    return account->IsUserLoggedIn() ? account->DoLogout({}, {}) : account->DoLogin(SupportedPlatform(*account), {});
}

bool SignIn::IsOfferedToNewPlayer() {
    const auto account = ManagerRepository::Find<IAccount>();
    return account && !account->HasValidCloudUser() && IsOffered(*account);
}

Routine SignIn::ComeBack(EnumeratorResult<bool> isSuccessful) {
    const auto account = ManagerRepository::Get<IAccount>();
    const UIViewState progress = DialogViewProvider().ShowProgressView(L::Get("Please wait..."));
    co_yield OnExit{[progress] {
        if (UIView* view = progress.View()) view->Close(0);
    }};
    EnumeratorResult<SignInOutcome> outcome;
    co_yield account->DoLogin(SupportedPlatform(*account), outcome);
    isSuccessful.value = outcome.value == SignInOutcome::Succeeded;
    if (isSuccessful.value) co_yield ManagerRepository::Get<IUserSettings>()->SyncUserSettingsAndWaitForFinish();
}
