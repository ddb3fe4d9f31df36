#include "liveops/tournaments/ranked/EntryViews.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "inventory/IInventoryManager.h"
#include "liveops/tournaments/ranked/ResultViews.h"
#include "liveops/tournaments/ranked/TicketShopView.h"
#include "map/NotificationManager.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UIViewManager.h"

namespace {

constexpr TournamentRank ranks[] = {TournamentRank::Bronze, TournamentRank::Silver, TournamentRank::Gold};

const TournamentSetup::RankSetup& SetupOf(TournamentRank rank) {
    return TournamentSetup::Instance().GetRankSetup(rank);
}

}  // namespace

// ---- Ranks

void TournamentRankButtons::Describe(Description<TournamentRankButtons>& type) {
    type.Extends<Component>()
        .Field("backgrounds", &TournamentRankButtons::backgrounds)
        .Field("locks", &TournamentRankButtons::locks)
        .Message("BronzeClicked", &TournamentRankButtons::BronzeClicked)
        .Message("SilverClicked", &TournamentRankButtons::SilverClicked)
        .Message("GoldClicked", &TournamentRankButtons::GoldClicked);
}

void TournamentRankButtons::Select(TournamentRank rank) {
    for (std::size_t i = 0; i < backgrounds.size(); ++i)
        backgrounds[i]->SetSpriteName(ranks[i] == rank ? "square-blue" : "square-grey");
}

void TournamentRankButtons::LockRanks() {
    for (std::size_t i = 0; i < locks.size(); ++i)
        locks[i]->SetActive(!Tournament::Instance()->IsTournamentRankUnlocked(ranks[i]));
}

void TournamentRankButtons::Click(TournamentRank rank) {
    if (locks[static_cast<std::size_t>(rank) - 1]->IsActiveSelf())
        UIViewManager::Instance().ShowView<TournamentLockedView>(rank);
    else
        clicked.Raise(rank);
}

// ---- Tickets

void TicketPanel::Describe(Description<TicketPanel>& type) {
    type.Extends<Component>()
        .Field("amounts", &TicketPanel::amounts)
        .Field("icons", &TicketPanel::icons)
        .Field("flyingTicketPrefab", &TicketPanel::flyingTicketPrefab)
        .Field("ticketAnimationCurve", &TicketPanel::ticketAnimationCurve);
}

void TicketPanel::Update() {
    const auto tournament = ManagerRepository::Find<Tournament>();
    if (isHeld || !tournament) return;
    for (std::size_t i = 0; i < amounts.size(); ++i)
        amounts[i]->SetText(std::to_string(tournament->GetTicketsForRank(ranks[i])));
}

Routine TicketPanel::AnimateTicket(TournamentRank flying, bool isComing, vec3 otherPlace) {
    const vec3 own = icons[static_cast<std::size_t>(flying) - 1]->Position(), depth(0, 0, 35);
    const Handle<SceneObject> ticket(&SceneObject::Clone(*flyingTicketPrefab));
    co_yield OnExit{[ticket] {
        if (ticket) ticket->Destroy();
    }};
    ticket->SetLayerOfTree(Owner().Layer());
    ticket->Need<UISprite>().SetSpriteName(SetupOf(flying).ticketItem.Text());
    ticket->SetActive(true);
    co_yield FiberAnimation::MoveTransform(ticket, (isComing ? otherPlace : own) - depth,
                                           (isComing ? own : otherPlace) - depth, ticketAnimationCurve, 0.5f);
}

// ---- Joining

void TournamentSelectView::Describe(Description<TournamentSelectView>& type) {
    using View = TournamentSelectView;
    type.Extends<UIView>().Field("frame", &View::frame).Field("trophy", &View::trophy).Field("ticket", &View::ticket);
    type.Field("timerCountdown", &View::timerCountdown);
    type.Field("rankButtons", &View::rankButtons).Field("ticketPanel", &View::ticketPanel);
    type.Field("joinablePivot", &View::joinablePivot).Field("unjoinablePivot", &View::unjoinablePivot);
    type.Field("notifyPivot", &View::notifyPivot).Field("dontNotifyPivot", &View::dontNotifyPivot);
    type.Message("InfoClicked", &View::InfoClicked)
        .Message("JoinClicked", &View::JoinClicked)
        .Message("TicketPanelClicked", &View::TicketPanelClicked);
    type.Message("NotifyClicked", &View::NotifyClicked).Message("DismissClicked", &UIView::CloseWith<1>);
}

void TournamentSelectView::ViewLoad(const ViewParameters&) {
    rankClicked = Ranks().clicked.Subscribe([this](TournamentRank clicked) { SwitchRank(clicked); });
    Ranks().LockRanks();
    SwitchRank(Tournament::Instance()->GetHighestAvailableTournament());
    UpdateUI();
}

void TournamentSelectView::SwitchRank(TournamentRank newRank) {
    rank = newRank;
    const auto& setup = SetupOf(rank);
    Ranks().Select(rank);
    trophy->SetSpriteName(setup.trophySpriteName);
    ticket->SetSpriteName(setup.ticketItem.Text());
}

// After the last moment for joining, the player can only wait for the next tournament.
void TournamentSelectView::UpdateUI() {
    const bool isOpen = Tournament::Instance()->Cloud().IsOpen(),
               willBeReminded = Tournament::Instance()->WillBeReminded();
    const auto reminders = ManagerRepository::Find<NotificationManager>();
    const bool canBeReminded = !reminders || reminders->CanRemind();
    TournamentSetup::Dress(*frame, rank, isOpen ? L::Get(SetupOf(rank).displayName) : L::Get("Next tournament"));
    joinablePivot->SetActive(isOpen);
    unjoinablePivot->SetActive(!isOpen);
    notifyPivot->SetActive(canBeReminded && willBeReminded);
    dontNotifyPivot->SetActive(canBeReminded && !willBeReminded);
    timerCountdown->SetText(Tournament::Instance()->GetTimeRemainingForNextTournamentAsString());
}

Routine TournamentSelectView::UpdateContinuously() {
    const auto tournament = Tournament::Instance();
    while (true) {
        if (tournament->Cloud().HasEnded()) {
            const EnumeratorResult<bool> didSucceed;
            co_yield tournament->UpdateStatusOrShowDialog(didSucceed);
            if (!didSucceed || tournament->Cloud().IsJoined()) {
                Close(1);  // the player has joined on another device already
                co_return;
            }
        }
        UpdateUI();
        co_yield FiberHelper::Wait(0.5f);
    }
}

Routine TournamentSelectView::ShowTicketShop(TournamentRank rank) {
    return UIViewManager::Instance().ShowView<TicketShopView>(rank).WaitForClose();
}

Routine TournamentSelectView::JoinTournament() {
    const EnumeratorResult<bool> didJoin;
    const TournamentRank chosen = rank;
    co_yield Tournament::Instance()->TryJoin(chosen, [chosen] { return ShowTicketShop(chosen); }, didJoin);
    if (!didJoin) co_return;
    updateFiber->Terminate();
    co_yield Panel().AnimateTicket(chosen, false, ticket->Owner().Position());
    Close(0);
}

void TournamentSelectView::JoinClicked() {
    if (joinFiber->IsTerminated()) joinFiber->Start(JoinTournament());
}
void TournamentSelectView::InfoClicked() { UIViewManager::Instance().ShowView<TournamentInfoView>(rank); }
void TournamentSelectView::TicketPanelClicked() { UIViewManager::Instance().ShowView<TicketShopView>(rank); }
void TournamentSelectView::NotifyClicked() {
    Tournament::Instance()->RemindWhenJoinable();
    UpdateUI();
}

// ---- Not yet

void TournamentLockedView::Describe(Description<TournamentLockedView>& type) {
    type.Extends<UIView>()
        .Field("frame", &TournamentLockedView::frame)
        .Field("description", &TournamentLockedView::description)
        .Field("unlockLabel", &TournamentLockedView::unlockLabel);
    type.Field("trophy", &TournamentLockedView::trophy).Message("DismissClicked", &UIView::CloseWith<0>);
}

void TournamentLockedView::ViewLoad(const ViewParameters&) {
    const TournamentRank rank = ShownRank(*this);
    const std::string name = L::Get(SetupOf(rank).displayName);
    TournamentSetup::Dress(*frame, rank, name);
    unlockLabel->SetText(Text::Fill(L::Get("Until level {0}"),
                                    {std::to_string(Tournament::Instance()->LevelNrRequiredForTournament(rank))}));
    description->SetText(Text::Fill(L::Get("Compete in {0} tournaments and win fabulous prizes!"), {name}));
    trophy->SetSpriteName(SetupOf(rank).trophySpriteName);
}

// ---- From now on

void TournamentUnlockedView::Describe(Description<TournamentUnlockedView>& type) {
    type.Extends<UIView>()
        .Field("title", &TournamentUnlockedView::title)
        .Field("rewardGrid", &TournamentUnlockedView::rewardGrid)
        .Message("ContinueClicked", &TournamentUnlockedView::ContinueClicked);
}

void TournamentUnlockedView::ViewLoad(const ViewParameters&) {
    const auto* const given = Parameter<ItemAmount>(0);
    const ItemAmount tickets = given ? *given : ItemAmount{InventoryItem::TicketBronze, 3};
    title->SetText(Text::Fill(L::Get("You just received {0} FREE Bronze Tickets!"), {std::to_string(tickets.Amount)}));
    rewardGrid->Clear();
    rewardGrid->Initialize({tickets}, true);
}

void TournamentUnlockedView::ContinueClicked() {
    if (rewardFiber->IsTerminated()) rewardFiber->Start(GiveRewards());
}

Routine TournamentUnlockedView::GiveRewards() {
    co_yield rewardGrid->Animate(false, true);
    Close(0);
}

// ---- What the captain says

void TournamentTutorialView::Describe(Description<TournamentTutorialView>& type) {
    type.Extends<UIView>()
        .Field("bubble", &TournamentTutorialView::bubble)
        .Field("captain", &TournamentTutorialView::captain)
        .Message("ContinueClicked", &TournamentTutorialView::ContinueClicked);
}

void TournamentTutorialView::ViewLoad(const ViewParameters&) {
    const auto* const told = Parameter<std::vector<std::string>>(0);
    steps = told ? *told : TournamentSetup::Instance().tutorialSteps;
    step = 0;
    if (!steps.empty()) Say(steps.front());
}

void TournamentTutorialView::Say(const std::string& text) {
    auto* const speech = bubble->GetInstance<TutorialSpeechBubble>();
    if (!speech) return;  // null when its template is damaged
    speech->SetFooterVisible(false);
    speech->SetMessage(L::Get(text));
    speech->FitInto(GetElementSize(bubble->Owner()).x);
    speech->PointTailAt(captain->Position().x);
}

void TournamentTutorialView::ContinueClicked() {
    if (++step < steps.size())
        Say(steps[step]);
    else
        Close(0);
}
