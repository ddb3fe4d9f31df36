#include "liveops/tournaments/unused/OtherTournamentViews.h"

#include "base/Text.h"
#include "platform/L.h"

void TicketEarnedView::Describe(Description<TicketEarnedView>& type) {
    type.Extends<UIView>()
        .Field("description", &TicketEarnedView::description)
        .Field("ticket", &TicketEarnedView::ticket)
        .Message("DismissClicked", &UIView::CloseWith<0>);
}

void TicketEarnedView::ViewLoad(const ViewParameters&) {
    const TournamentRank rank = ShownRank(*this);
    const auto& setup = TournamentSetup::Instance().GetRankSetup(rank);
    ticket->SetSpriteName(setup.ticketItem.Text());
    description->SetText(Text::Fill(
        L::Get("Unlock level {0} to compete in {1} tournaments and win fabulous prizes!"),
        {std::to_string(Tournament::Instance()->LevelNrRequiredForTournament(rank)), L::Get(setup.displayName)}));
}

void TournamentSubmitScoreView::Describe(Description<TournamentSubmitScoreView>& type) {
    type.Extends<UIView>()
        .Field("retryPivot", &TournamentSubmitScoreView::retryPivot)
        .Field("waitPivot", &TournamentSubmitScoreView::waitPivot)
        .Field("rankName", &TournamentSubmitScoreView::rankName)
        .Field("rankIcon", &TournamentSubmitScoreView::rankIcon);
    type.Message("RetryClicked", &TournamentSubmitScoreView::RetryClicked)
        .Message("DismissClicked", &UIView::CloseWith<0>);
}

void TournamentSubmitScoreView::ViewLoad(const ViewParameters&) {
    const auto& setup = TournamentSetup::Instance().GetRankSetup(Tournament::Instance()->Cloud().Rank());
    rankIcon->SetSpriteName(setup.medalSpriteName);
    rankName->SetText(L::Get(setup.displayName));
    updateFiber->Start(UpdateState());
}

void TournamentSubmitScoreView::ShowRetry(bool isShown) {
    retryPivot->SetActive(isShown);
    waitPivot->SetActive(!isShown);
}

Routine TournamentSubmitScoreView::UpdateState() {
    ShowRetry(false);
    const EnumeratorResult<int> returnCode;
    co_yield Tournament::Instance()->Cloud().SubmitKeptScore(returnCode);
    if (returnCode < 0)
        ShowRetry(true);
    else
        Close(1);
}
