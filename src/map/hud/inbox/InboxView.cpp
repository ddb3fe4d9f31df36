#include "map/hud/inbox/InboxView.h"

#include <algorithm>
#include <optional>

#include "accounts/AskFriends.h"
#include "accounts/Authentication.h"
#include "accounts/Portraits.h"
#include "accounts/SocialAccount.h"
#include "base/Lists.h"
#include "base/Text.h"
#include "boot/FlowStack.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/IAccount.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "inventory/LivesOverlay.h"
#include "lobby/Tournament.h"
#include "map/GateManager.h"
#include "map/MapFlow.h"
#include "map/gates/GateViews.h"
#include "platform/L.h"
#include "ui/Dialogs.h"
#include "ui/UIListPanels.h"

namespace {

struct RequestKind {
    std::string_view type;
    const char *text, *icon;
    std::optional<SendableAppRequest> answer;  // what the friend asks for; nothing: it is a gift
};
constexpr RequestKind kinds[]{
    {"askforlives", "{0} asks for a life", "Life", SendableAppRequest::Life},
    {"life", "{0} sends you a life", "Life", {}},
    {"askforTournamentlives", "{0} asks for a tournament life", "TournamentLife", SendableAppRequest::TournamentLife},
    {"tournamentLife", "{0} sends you a tournament life", "TournamentLife", {}},
    {"askforkey", "{0} asks for a key", "Key", SendableAppRequest::Key},
    {"key", "{0} sends you a key", "Key", {}},
};
const RequestKind* FindKind(const AppRequest& request) {
    const auto* found = std::ranges::find(kinds, request.Data.Type, &RequestKind::type);
    return found == std::end(kinds) ? nullptr : found;
}

void Consume(const AppRequest& request) { ManagerRepository::Get<IAppRequestConsumer>()->ConsumeAppRequest(request); }

// Whether the network has refused to send something to somebody who isn't a friend any more. It always will.
bool WasFriend(const AppRequest& request, const SocialAnswer& answer) {
    const auto player = ManagerRepository::Get<IFacebookCache>();
    return !answer.error.empty() && !answer.isCancelled && !answer.HasDialogFailed() &&
           player->HasFriendListPermissions() &&
           !Contains(player->GetFriendsFacebookUsers(), request.FromId, &FacebookUser::Id);
}

UIViewState Tell(const char* title, const char* message, const char* icon) {
    return UIViewManager::Instance().ShowView<MessageBoxView>(L::Get(title), L::Get(message), L::Get("OK"), "", icon);
}

bool AreLivesFull(InventoryItem life) {
    if (life == InventoryItem::TournamentLife)
        return ManagerRepository::Has<ITournament>() && ManagerRepository::Get<ITournament>()->HasAllLives();
    const auto lives = ManagerRepository::Get<ILivesManager>();
    return lives->HasUnlimitedLives() ||
           ManagerRepository::Get<IInventoryManager>()->GetAmount(life) >= lives->LifeRegenerationMaxCount();
}

// Brings the map back to the top: it shows what has changed, and the way that is open now.
class GateWasOpenedFlow final : public virtual IFlow, public INextMapDot {
public:
    explicit GateWasOpenedFlow(int gate) : gate(gate) {}
    Routine Run() override { co_return; }
    int NextDotIndexToOpen() const override { return gate + 1; }

private:
    int gate;
};

}  // namespace

// ---- A letter

void InboxItem::Describe(Description<InboxItem>& type) {
    type.Extends<Component>()
        .Field("portrait", &InboxItem::portrait)
        .Field("button", &InboxItem::button)
        .Field("label1", &InboxItem::label1)
        .Field("icon", &InboxItem::icon)
        .Message("Clicked", &InboxItem::Clicked);
}

void InboxItem::Initialize(AppRequest shown) {
    data = std::move(shown);
    const RequestKind* kind = FindKind(data);
    const std::string name = NameInRanking(data.Data.FromName, data.FromId, false);
    label1->SetText(kind ? Text::Fill(L::Get(kind->text), {name})
                         : Text::Fill(L::Get("{0} requests a {1}"), {name, data.Data.Type}));
    icon->Owner().SetActive(kind != nullptr);
    if (kind) icon->SetSpriteName(kind->icon);
    const bool isAsked = kind && kind->answer;
    button->SetOverride("Title", isAsked ? "Send" : "Take");
    button->SetOverride("Background", isAsked ? "button-blue" : "button-green");
    portrait->GetInstance<FacebookPortraitWithProgress>()->ShowPlayer(data.FromId);
}

// ---- The list

void InboxView::Describe(Description<InboxView>& type) {
    type.Extends<UIView>()
        .Field("itemList", &InboxView::itemList)
        .Field("elementTemplate", &InboxView::elementTemplate)
        .Field("notConnectedPivot", &InboxView::notConnectedPivot)
        .Field("noMessagesPivot", &InboxView::noMessagesPivot)
        .Field("noMessagesLabel", &InboxView::noMessagesLabel)
        .Field("loadingSpinner", &InboxView::loadingSpinner);
    type.Message("ButtonFacebookLoginClicked", &InboxView::ButtonFacebookLoginClicked)
        .Message("ButtonCloseClicked", &UIView::CloseWith<0>);
}

// New letters may come while the player looks at the inbox, and others may disappear.
void InboxView::ViewWillAppear() {
    const auto letters = ManagerRepository::Get<IAppRequestRepository>();
    updated = letters->AppRequestsUpdated.Subscribe([this] { EvaluateAndHandleRequests(); });
    letters->LookForNew();
    EvaluateAndHandleRequests();
}

// Where no letters are, the reason may change at any moment.
void InboxView::Update() {
    using enum IAppRequestRepository::State;
    const auto letters = ManagerRepository::Find<IAppRequestRepository>();
    if (!letters) return;  // the view is shown by itself
    const auto state = letters->GetState();
    const bool isEmpty = selections.empty() && !notConnectedPivot->IsActiveSelf();
    noMessagesPivot->SetActive(isEmpty && state != Asking);
    noMessagesLabel->SetText(L::Get(state == Complete ? "No letters today" : "The post is late today"));
    loadingSpinner->SetActive(isClaiming || (isEmpty && state == Asking));
}

void InboxView::EvaluateAndHandleRequests() {
    const auto account = ManagerRepository::Get<IAccount>();
    const bool isConnected = account->IsUserLoggedIn() && account->IsLoggedInToPlatform("facebook");
    notConnectedPivot->SetActive(!isConnected);
    itemList->SetActive(isConnected);
    if (isConnected) UpdateTable();
    Update();
}

void InboxView::UpdateTable() {
    const auto requests = ManagerRepository::Get<IAppRequestRepository>()->GetAllAppRequests();
    itemList->SetActive(!requests.empty());
    auto& panel = *itemList->GetInTree<UIListPanel>(true);
    const bool isOpen = !selections.empty();
    const vec2 fromTop = panel.ActualScrollOffset() + panel.TotalContentSize();
    selections.clear();
    panel.BeginAdding();
    for (const AppRequest& request : requests) {
        SceneObject& row = SceneObject::Clone(*elementTemplate);
        panel.AddToContent(row.Need<UIElement>());
        auto& item = row.Need<InboxItem>();
        selections.push_back(item.Selected.Subscribe([this](const AppRequest& selected) {
            if (handleRequestFiber->IsTerminated()) handleRequestFiber->Start(HandleRequest(selected));
        }));
        item.Initialize(request);
    }
    panel.EndAdding();
    if (isOpen) panel.SetScroll(fromTop - panel.TotalContentSize());  // the player goes on where he is
}

void InboxView::ButtonFacebookLoginClicked() {
    if (handleRequestFiber->IsTerminated()) handleRequestFiber->Start(LogIn());
}

Routine InboxView::LogIn() {
    co_yield Authentication::Run({});
    EvaluateAndHandleRequests();
}

// ---- Answers

Routine InboxView::HandleRequest(AppRequest request) {
    const RequestKind* kind = FindKind(request);
    if (kind && kind->answer) {
        const EnumeratorResult<SocialAnswer> answer;
        co_yield ManagerRepository::Get<IAppRequestSender>()->SendRequest(*kind->answer, {request.FromId}, answer);
        if (answer.value.DidCompleteWithoutError() || WasFriend(request, answer)) Consume(request);
        co_yield AskFriends::TellWhyNotSent(answer.value);
    } else if (request.Data.Type == "life") {
        co_yield TakeLife(request, InventoryItem::Life);
    } else if (request.Data.Type == "tournamentLife") {
        co_yield TakeLife(request, InventoryItem::TournamentLife);
    } else if (request.Data.Type == "key") {
        co_yield TakeKey(request);
    } else {
        Consume(request);
    }
}

Routine InboxView::Claim(AppRequest gift, std::vector<ItemAmount> items, const char* icon,
                         EnumeratorResult<bool> isHis) {
    co_yield OnExit{[view = Handle(this)] {
        if (view) view->isClaiming = false;
    }};
    isClaiming = true;
    const EnumeratorResult<ClaimOutcome> outcome;
    co_yield ManagerRepository::Get<IAppRequestConsumer>()->ClaimGift(gift, items, outcome);
    isHis.value = outcome.value == ClaimOutcome::IsHis;
    if (isHis.value) co_return;
    isClaiming = false;
    const UIViewState reason =
        outcome.value == ClaimOutcome::IsTaken
            ? Tell("Already yours!", "You have taken this on another device.", icon)
            : Tell("Sorry", "It was not possible to complete the request at this time, please try again later", icon);
    co_yield reason.WaitForClose();
}

Routine InboxView::TakeLife(AppRequest request, InventoryItem life) {
    const bool isOfTournament = life == InventoryItem::TournamentLife;
    const char* const icon = isOfTournament ? "heartTournament" : "heart";
    if (AreLivesFull(life)) {
        const UIViewState full =
            isOfTournament ? Tell("Tournament lives are full!",
                                  "Your tournament lives are already full, save this for later!", icon)
                           : Tell("Lives are full!", "Your lives are already full, save this for later!", icon);
        co_yield full.WaitForClose();
        co_return;
    }
    const EnumeratorResult<bool> isHis;
    co_yield Claim(request, {{life, 1}}, icon, isHis);
    if (!isHis.value) co_return;
    Consume(request);
    const UIViewState received = isOfTournament
                                     ? Tell("Tournament life received!", "You received a tournament life!", icon)
                                     : Tell("Life received!", "You received a life!", icon);
    if (!isOfTournament) received.View()->ObtainOverlay<LivesOverlay>();
    co_yield received.WaitForClose();
}

Routine InboxView::TakeKey(AppRequest request) {
    const auto gates = ManagerRepository::Get<GateManager>();
    if (!gates->PlayerOnGate()) {
        co_yield Tell("Save it for later!", "You'll need it at a gate. It waits here.", "key").WaitForClose();
        co_return;
    }
    if (gates->IsUserAlreadyAGateKeyGiver(request.FromId)) {
        co_yield Tell("Key already received!", "One key per friend and gate. This one waits for the next gate.", "key")
            .WaitForClose();
        co_return;
    }
    const EnumeratorResult<bool> isHis;
    co_yield Claim(request, {}, "key", isHis);
    if (!isHis.value) co_return;
    const int gate = gates->GetCurrentGate().Index();
    // Keys are told apart by their senders. One without a sender would count again and again.
    const bool isCounted = !request.FromId.empty() && gates->AddKey(request.FromId);
    Consume(request);
    if (!isCounted) {
        co_yield Tell("Key already received!", "You already received a key from this person!", "key").WaitForClose();
        co_return;
    }
    co_yield Tell("Key received!", "You received a key!", "key").WaitForClose();
    co_yield SagaGateView::ShowWithReward();
    if (gates->PlayerOnGate()) co_return;
    ManagerRepository::Get<IFlowStack>()->Push(std::make_shared<GateWasOpenedFlow>(gate));
    Close(0);
}
