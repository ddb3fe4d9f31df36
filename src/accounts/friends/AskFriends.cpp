#include "accounts/AskFriends.h"

#include <algorithm>

#include "accounts/FacebookLoginInfoView.h"
#include "accounts/SendLivesAtStartManager.h"
#include "accounts/friends/FacebookSelectFriendsAndRequestView.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "ui/Dialogs.h"

namespace {

constexpr const char* notNow = "It was not possible to complete the request at this time, please try again later";

SendableAppRequest RequestOf(AskFriends::Purpose purpose) {
    switch (purpose) {
        case AskFriends::Purpose::Life:
            return SendableAppRequest::AskForLife;
        case AskFriends::Purpose::GiftLives:
            return SendableAppRequest::Life;
        case AskFriends::Purpose::TournamentLife:
            return SendableAppRequest::AskForTournamentLife;
        case AskFriends::Purpose::Key:
            break;
    }
    return SendableAppRequest::AskForKey;
}

std::string TextOfError(const SocialAnswer& answer) {
    if (!answer.HasDialogFailed()) return L::Get(answer.error);
    return L::Get(answer.error.contains("ERR_INTERNET_DISCONNECTED") ? "The Internet connection appears to be offline."
                                                                     : notNow);
}

UIViewState ShowError(const std::string& text) {
    return UIViewManager::Instance().ShowView<MessageBoxView>(L::Get("Could not send at this time."), text,
                                                              L::Get("OK"), "", "HeartBroken");
}

}  // namespace

bool AskFriends::IsAvailable() {
    return ManagerRepository::Has<IAppRequestSender>() &&
           ManagerRepository::Get<IAccount>()->IsPlatformSupported("facebook");
}

Routine AskFriends::Open(Purpose purpose, bool showMoreFriends) {
    const auto account = ManagerRepository::Get<IAccount>();
    if (!account->IsUserLoggedIn()) {
        if (purpose == Purpose::Key) {
            const EnumeratorResult<SignInOutcome> outcome;
            co_yield account->DoLogin("facebook", outcome);
            if (outcome.value == SignInOutcome::Failed) ShowError(L::Get(notNow));
        } else {
            co_yield UIViewManager::Instance().ShowView<FacebookLoginInfoView>(LoginContext::Lives).WaitForClose();
        }
    }
    if (account->IsUserLoggedIn())
        UIViewManager::Instance().ShowView<FacebookSelectFriendsAndRequestView>(purpose, showMoreFriends);
}

Routine AskFriends::Send(Purpose purpose, std::vector<std::string> friendIds, EnumeratorResult<bool> isSent) {
    if (!ManagerRepository::Get<IAccount>()->IsUserLoggedIn()) {
        co_yield ShowError(L::Get("Can't complete this request at this moment.")).WaitForClose();
        co_return;
    }
    const EnumeratorResult<SocialAnswer> answer;
    co_yield ManagerRepository::Get<IAppRequestSender>()->SendRequest(RequestOf(purpose), std::move(friendIds), answer);
    isSent.value = answer.value.DidCompleteWithoutError();
    const auto timer = ManagerRepository::Find<SendLivesAtStartManager>();
    if (isSent.value && timer && purpose == Purpose::GiftLives) timer->ResetTimer();
    co_yield TellWhyNotSent(answer.value);
}

Routine AskFriends::Invite() {
    const EnumeratorResult<SocialAnswer> answer;
    co_yield ManagerRepository::Get<IAppRequestSender>()->SendRequest(SendableAppRequest::Invite, {}, answer);
    co_yield TellWhyNotSent(answer.value);
}

Routine AskFriends::TellWhyNotSent(SocialAnswer answer) {
    if (!answer.error.empty() && !answer.isCancelled) co_yield ShowError(TextOfError(answer)).WaitForClose();
}
