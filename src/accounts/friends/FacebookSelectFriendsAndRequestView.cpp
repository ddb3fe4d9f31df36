#include "accounts/FacebookSelectFriendsAndRequestView.h"

#include <algorithm>

#include "accounts/FacebookLoginInfoView.h"
#include "accounts/Portraits.h"
#include "accounts/SendLivesAtStartManager.h"
#include "base/StableHash.h"
#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/Dialogs.h"
#include "ui/UIButton.h"
#include "ui/UIListPanels.h"

using View = FacebookSelectFriendsAndRequestView;

namespace {

constexpr std::size_t longestFirstName = 15;

struct Purpose {
    View::RequestType type;
    SendableAppRequest request;
    const char *title, *button, *icon;
};
constexpr Purpose purposes[]{
    {View::RequestType::Life, SendableAppRequest::AskForLife, "Get Free Lives", "Ask", "Life"},
    {View::RequestType::GiftLives, SendableAppRequest::Life, "Send Lives", "Send", "Life"},
    {View::RequestType::TournamentLife, SendableAppRequest::AskForTournamentLife, "Get Free Lives", "Ask",
     "TournamentLife"},
    {View::RequestType::Key, SendableAppRequest::AskForKey, "Ask For Keys", "Ask", "Key"},
};
const Purpose& PurposeOf(View::RequestType type) { return *std::ranges::find(purposes, type, &Purpose::type); }

// What the network's own dialog says isn't for players.
std::string TextOfError(const std::string& error) {
    if (!error.contains("FacebookDialogException")) return error;
    return L::Get(error.contains("ERR_INTERNET_DISCONNECTED")
                      ? "The Internet connection appears to be offline."
                      : "It was not possible to complete the request at this time, please try again later");
}

UIViewState ShowError(const std::string& text) {
    return UIViewManager::Instance().ShowView<MessageBoxView>(L::Get("Could not send at this time."), text,
                                                              L::Get("OK"), "", "heart");
}

}  // namespace

// ---- A friend

void FacebookFriendSelectItem::Describe(Description<FacebookFriendSelectItem>& type) {
    type.Extends<Component>()
        .Field("portrait", &FacebookFriendSelectItem::portrait)
        .Field("nameLabel", &FacebookFriendSelectItem::nameLabel)
        .Field("selected", &FacebookFriendSelectItem::selected)
        .Field("unselected", &FacebookFriendSelectItem::unselected)
        .Message("Clicked", &FacebookFriendSelectItem::Clicked);
}

// His first two names.
void FacebookFriendSelectItem::Initialize(const ExternalUser& user) {
    friendId = user.id;
    std::string name = CloudUser{.displayName = user.displayName}.GetFirstName(longestFirstName);
    const auto words = Text::Split(user.displayName, ' ');
    if (words.size() > 1) name.append(" ").append(words[1]);
    nameLabel->SetText(name);
    portrait->GetInstance<FacebookPortraitWithProgress>()->ShowPlayer(StableHash(user.id), user.id);
    Select(true);
}

void FacebookFriendSelectItem::Select(bool isTicked) {
    isSelected = isTicked;
    selected->SetActive(isTicked);
    unselected->SetActive(!isTicked);
}

void FacebookFriendSelectItem::Clicked(UIEvent&) {
    Select(!isSelected);
    FriendSelected.Raise();
}

// ---- The view

void View::Describe(Description<View>& type) {
    type.Extends<UIView>()
        .Field("dialogWithRedBar", &View::dialogWithRedBar)
        .Field("buttonAskNow", &View::buttonAskNow)
        .Field("normalPivot", &View::normalPivot)
        .Field("needPermissionPivot", &View::needPermissionPivot);
    type.Field("noFriendsPivot", &View::noFriendsPivot)
        .Field("noFriendsLabel", &View::noFriendsLabel)
        .Field("loadingSpinner", &View::loadingSpinner)
        .Field("itemList", &View::itemList)
        .Field("elementTemplate", &View::elementTemplate)
        .Field("elementAskOtherTemplate", &View::elementAskOtherTemplate);
    type.Field("selectAllPivot", &View::selectAllPivot)
        .Field("allSelectedPivot", &View::allSelectedPivot)
        .Field("selectAllLabel", &View::selectAllLabel)
        .Field("countPivot", &View::countPivot)
        .Field("countLabel", &View::countLabel)
        .Field("ornaments", &View::ornaments);
    type.Message("ButtonSelectAll", &View::ButtonSelectAll)
        .Message("ButtonAsk", &View::ButtonAsk)
        .Message("ButtonAskOther", &View::ButtonAskOther)
        .Message("ButtonGetPermission", &View::ButtonGetPermission)
        .Message("ButtonExitClicked", &View::ButtonExitClicked);
}

bool View::IsAvailable() {
    return ManagerRepository::Has<IAppRequestSender>() &&
           ManagerRepository::Get<IAccount>()->IsPlatformSupported("facebook");
}

Routine View::Open(RequestType type, bool showMoreFriends) {
    const auto account = ManagerRepository::Get<IAccount>();
    if (!account->IsUserLoggedIn()) {
        if (type == RequestType::Key) {
            const EnumeratorResult<SignInOutcome> outcome;
            co_yield account->DoLogin("facebook", outcome);
            if (outcome.value == SignInOutcome::Failed)
                ShowError(L::Get("It was not possible to complete the request at this time, please try again later"));
        } else {
            co_yield UIViewManager::Instance().ShowView<FacebookLoginInfoView>(LoginContext::Lives).WaitForClose();
        }
    }
    if (account->IsUserLoggedIn()) UIViewManager::Instance().ShowView<View>(type, showMoreFriends);
}

void View::ViewLoad(const ViewParameters&) {
    type = Parameter<RequestType>(0) ? *Parameter<RequestType>(0) : RequestType::Life;
    showMoreFriends = !Parameter<bool>(1) || *Parameter<bool>(1);
    processingAskFriends = false;
    const Purpose& purpose = PurposeOf(type);
    dialogWithRedBar->GetInstance<DialogFrame>()->SetTitle(L::Get(purpose.title));
    buttonAskNow->GetInstance<ButtonWithTitle>()->SetTitle(L::Get(purpose.button));
    for (const auto& ornament : ornaments) ornament->SetSpriteName(purpose.icon);
    loadingSpinner->SetActive(false);
    users.clear();
    RebuildList();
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

void View::ButtonGetPermission(UIEvent&) {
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
    if (answer.value.DidCompleteWithoutError()) users = account->GetFriendsExternalUsers();
    const bool hasFriends = !users.empty();
    if (type == RequestType::Life) {
        const auto cooldowns = ManagerRepository::Get<ICooldownRepository>();
        std::erase_if(users, [&](const ExternalUser& user) {
            return cooldowns->IsActive(SendableAppRequest::AskForLife, user.id);
        });
    }
    RebuildList();
    noFriendsPivot->SetActive(users.empty());
    noFriendsLabel->SetText(L::Get(hasFriends ? "You have asked all your friends. Try again in an hour."
                                              : "None of your friends plays yet."));
}

// ---- The list

// All of them are ticked.
void View::RebuildList() {
    selections.clear();
    auto& panel = *itemList->GetInTree<UIListPanel>(true);
    panel.BeginAdding();
    for (const ExternalUser& user : users) {
        SceneObject& row = SceneObject::Clone(*elementTemplate);
        panel.AddToContent(row.Need<UIElement>());
        auto& item = row.Need<FacebookFriendSelectItem>();
        item.Initialize(user);
        selections.push_back(item.FriendSelected.Subscribe([this] { SelectionChanged(); }));
    }
    if (showMoreFriends) panel.AddToContent(SceneObject::Clone(*elementAskOtherTemplate).Need<UIElement>());
    panel.EndAdding();
    selectAllLabel->SetText(Text::Fill(L::Get("All {0} friends"), {std::to_string(users.size())}));
    selectAllPivot->SetActive(users.size() > 1);
    SelectionChanged();
}

std::vector<FacebookFriendSelectItem*> View::Rows() const {
    std::vector<FacebookFriendSelectItem*> rows;
    for (const auto& child : itemList->GetInTree<UIListPanel>(true)->ScrollRoot().Children()) {
        if (auto* row = child->Get<FacebookFriendSelectItem>()) rows.push_back(row);
    }
    return rows;
}

void View::SelectionChanged() {
    const auto count = std::ranges::count_if(Rows(), &FacebookFriendSelectItem::IsSelected);
    allSelectedPivot->SetActive(count == std::ssize(users));
    countPivot->SetActive(count > 0);
    countLabel->SetText(std::to_string(count));
    auto& button = *buttonAskNow->GetInstance<ButtonWithTitle>();
    button.SetDisabled(count == 0);
    button.SetBackground(count > 0 ? "button-green" : "button-grey");
}

void View::ButtonSelectAll(UIEvent&) {
    const auto rows = Rows();
    const bool isTicked = !std::ranges::all_of(rows, &FacebookFriendSelectItem::IsSelected);
    for (FacebookFriendSelectItem* row : rows) row->Select(isTicked);
    SelectionChanged();
}

// ---- Sending

void View::ButtonAsk(UIEvent&) {
    std::vector<std::string> friendIds;
    for (const FacebookFriendSelectItem* row : Rows()) {
        if (row->IsSelected()) friendIds.push_back(row->FriendId());
    }
    if (friendIds.empty() || IsClosing() || std::exchange(processingAskFriends, true)) return;
    FiberCtrl::Pool().Run(Send(this, type, std::move(friendIds)));
}

// It ends, whether the view is still there or not.
Routine View::Send(Handle<View> view, RequestType type, std::vector<std::string> friendIds) {
    co_yield OnExit{[view] {
        if (view) view->processingAskFriends = false;
    }};
    if (!ManagerRepository::Get<IAccount>()->IsUserLoggedIn()) {
        co_yield ShowError(L::Get("Can't complete this request at this moment.")).WaitForClose();
        co_return;
    }
    const EnumeratorResult<SocialAnswer> answer;
    co_yield ManagerRepository::Get<IAppRequestSender>()->SendRequest(PurposeOf(type).request, std::move(friendIds),
                                                                      answer);
    if (answer.value.DidCompleteWithoutError()) {
        if (const auto timer = ManagerRepository::Find<SendLivesAtStartManager>();
            timer && type == RequestType::GiftLives)
            timer->ResetTimer();
        if (view) view->Close(0);
    } else {
        co_yield TellWhyNotSent(answer.value);
    }
}

Routine View::TellWhyNotSent(SocialAnswer answer) {
    if (!answer.error.empty() && !answer.isCancelled) co_yield ShowError(TextOfError(answer.error)).WaitForClose();
}

void View::ButtonAskOther(UIEvent&) {
    if (inviteOthersFiber->IsTerminated()) inviteOthersFiber->Start(InviteOthers());
}

Routine View::InviteOthers() {
    return ManagerRepository::Get<IAppRequestSender>()->SendRequest(SendableAppRequest::Invite, {}, {});
}
