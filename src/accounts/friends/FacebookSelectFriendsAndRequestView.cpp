#include "accounts/friends/FacebookSelectFriendsAndRequestView.h"

#include <algorithm>

#include "accounts/SocialAccount.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/AnimatedButton.h"
#include "ui/Dialogs.h"

using View = FacebookSelectFriendsAndRequestView;
using AskFriends::Purpose;

namespace {

struct Look {
    Purpose purpose;
    const char *title, *button, *icon;
};
constexpr Look looks[]{{Purpose::Life, "Get Free Lives", "Ask", "Life"},
                       {Purpose::GiftLives, "Help your Friends!\nSend Lives", "Send", "Life"},
                       {Purpose::TournamentLife, "Get Free Lives", "Ask", "TournamentLife"},
                       {Purpose::Key, "Ask For Keys", "Ask", "Key"}};

}  // namespace

void View::Describe(Description<View>& type) {
    type.Extends<UIView>()
        .Field("dialogWithRedBar", &View::dialogWithRedBar)
        .Field("buttonAskNow", &View::buttonAskNow)
        .Field("normalPivot", &View::normalPivot)
        .Field("needPermissionPivot", &View::needPermissionPivot)
        .Field("noFriendsPivot", &View::noFriendsPivot);
    type.Field("noFriendsLabel", &View::noFriendsLabel)
        .Field("loadingSpinner", &View::loadingSpinner)
        .Field("friendList", &View::friendList)
        .Field("ornaments", &View::ornaments);
    type.Message("ButtonAsk", &View::ButtonAsk)
        .Message("ButtonAskOther", &View::ButtonAskOther)
        .Message("ButtonGetPermission", &View::ButtonGetPermission)
        .Message("ButtonExitClicked", &UIView::CloseWith<0>);
}

void View::ViewLoad(const ViewParameters&) {
    purpose = Parameter<Purpose>(0) ? *Parameter<Purpose>(0) : Purpose::Life;
    showMoreFriends = !Parameter<bool>(1) || *Parameter<bool>(1);
    isSending = false;
    const Look& look = *std::ranges::find(looks, purpose, &Look::purpose);
    dialogWithRedBar->GetInstance<DialogFrame>()->SetTitle(L::Get(look.title));
    buttonAskNow->GetInstance<ButtonWithTitle>()->SetTitle(L::Get(look.button));
    for (const auto& ornament : ornaments) ornament->SetSpriteName(look.icon);
    loadingSpinner->SetActive(false);
    selectionChanged = friendList->Changed.Subscribe([this] { ShowButton(); });
    friendList->Show({}, showMoreFriends);
    const bool isAllowed = ManagerRepository::Get<IFacebookCache>()->HasFriendListPermissions();
    ShowPage(isAllowed);
    if (isAllowed) updateFiber->Start(LoadFriends());
}

void View::StopLoading() {
    updateFiber->Terminate();
    inviteOthersFiber->Terminate();
}

void View::ShowPage(bool isAllowed) {
    normalPivot->SetActive(isAllowed);
    needPermissionPivot->SetActive(!isAllowed);
}

void View::ShowButton() {
    const bool isAnybodyChosen = !friendList->Chosen().empty();
    auto& button = *buttonAskNow->GetInstance<ButtonWithTitle>();
    button.SetDisabled(!isAnybodyChosen);
    button.SetBackground(isAnybodyChosen ? "button-green" : "button-grey");
}

void View::ButtonGetPermission() {
    if (updateFiber->IsTerminated()) updateFiber->Start(LoadFriends());
}

Routine View::LoadFriends() {
    co_yield OnExit{[spinner = loadingSpinner] {
        if (spinner) spinner->SetActive(false);
    }};
    loadingSpinner->SetActive(true);
    noFriendsPivot->SetActive(false);
    const auto account = ManagerRepository::Get<IAccount>();
    if (!account->HasValidExternalUser()) {
        co_yield account->DoLogin("facebook", {});
        if (!account->IsUserLoggedIn()) {
            normalPivot->SetActive(false);
            needPermissionPivot->SetActive(false);
            co_return;
        }
    }
    const EnumeratorResult<SocialAnswer> answer;
    co_yield ManagerRepository::Get<IFriendsUpdater>()->UpdateFriends(answer);
    ShowPage(ManagerRepository::Get<IFacebookCache>()->HasFriendListPermissions());
    std::vector<ExternalUser> friends;
    if (answer.value.DidCompleteWithoutError()) friends = account->GetFriendsExternalUsers();
    const bool hasFriends = !friends.empty();
    if (purpose == Purpose::Life) {
        const auto cooldowns = ManagerRepository::Get<ICooldownRepository>();
        std::erase_if(friends, [&](const ExternalUser& user) {
            return cooldowns->IsActive(SendableAppRequest::AskForLife, user.id);
        });
    }
    friendList->Show(friends, showMoreFriends);
    noFriendsPivot->SetActive(friends.empty());
    noFriendsLabel->SetText(
        L::Get(hasFriends ? "You have asked all your friends. Try again in an hour." : "Your friends don't play yet."));
}

void View::ButtonAsk() {
    std::vector<std::string> friendIds = friendList->Chosen();
    if (friendIds.empty() || std::exchange(isSending, true)) return;
    FiberCtrl::Pool().Run(Send(this, purpose, std::move(friendIds)));
}

// The routine runs to its end even when the view is closed meanwhile.
Routine View::Send(Handle<View> view, Purpose purpose, std::vector<std::string> friendIds) {
    co_yield OnExit{[view] {
        if (view) view->isSending = false;
    }};
    const EnumeratorResult<bool> isSent;
    co_yield AskFriends::Send(purpose, std::move(friendIds), isSent);
    if (isSent.value && view) view->Close(0);
}

void View::ButtonAskOther() {
    if (inviteOthersFiber->IsTerminated()) inviteOthersFiber->Start(AskFriends::Invite());
}
