#include "liveops/tournaments/star/Flows.h"

#include "liveops/tournaments/star/Views.h"
#include "map/TrophyRewardView.h"
#include "platform/L.h"
#include "runtime/FiberHelper.h"
#include "ui/RunBehind.h"

namespace StarTournament {

Routine Flows::ShowError(std::string message) {
    return services.dialogs->ShowMessageBox(L::Get("Star Tournament"), L::Get(message), L::Get("OK")).WaitForClose();
}

// ---- News

Routine Flows::RunByItself(IViewPresenter* views) {
    StarTournamentFeatureHandler& handler = *services.handler;
    if (!handler.IsFeatureEnabled()) co_return;
    if (handler.HasActiveFeature() && !handler.Participating()) {
        // The tournament ended before the player heard of it here. If he has won on another device, the next return to
        // the map asks for his prize.
        if (handler.ShouldDeactivate()) {
            handler.Deactivate();
            co_return;
        }
        handler.Participate();
        if (services.news->TryInviteToEvent("StarTournamentSideMapButton")) co_yield ShowStart(views);
    } else if (services.synchronizer->Ended().AreAvailable() && !services.news->hasSeenWindow) {
        co_yield RunEnd(views, false);  // after other news it waits for the next return to the map
    }
}

Routine Flows::ShowStart(IViewPresenter* views) {
    const TimeLeft timeLeft = [handler = services.handler] { return handler->TimeLeft(); };
    return views->ShowViewInstance(CreateView<StarTournamentStartView>("StarTournamentStartView"), {timeLeft})
        .WaitForClose();
}

// ---- Standings

StarTournamentLeaderboardView& Flows::ShowLeaderboard(IViewPresenter* views) {
    auto& view = CreateView<StarTournamentLeaderboardView>("StarTournamentLeaderboardView");
    const TimeLeft timeLeft = [handler = services.handler] { return handler->TimeLeft(); };
    views->ShowViewInstance(view, {timeLeft});
    return view;
}

void Flows::Fill(StarTournamentLeaderboardView& view, const Results& results) const {
    view.SetResults(results, services.progression->GetFarthestCompletedLevelHumanNumber(), *services.handler->Config());
}

Routine Flows::RunFromButton(IViewPresenter* views) {
    return services.handler->ShouldDeactivate() ? OpenEnded(views) : ShowStandings(views);
}

// Ends with the view, so that the button opens it again at once, however long the backend takes.
Routine Flows::ShowStandings(IViewPresenter* views) {
    const Handle<StarTournamentLeaderboardView> view(&ShowLeaderboard(views));
    return FiberHelper::RunWhile(FetchStandings(view), [view] { return view && !view->IsClosing(); });
}

Routine Flows::FetchStandings(Handle<StarTournamentLeaderboardView> view) {
    services.submitter->SubmitStars(true);
    while (services.submitter->IsSubmitting()) co_yield NextFrame{};
    const EnumeratorResult<Answer> standings;
    co_yield services.requests->GetStandings(services.handler->GetFeatureInstanceId(), standings);
    if (standings.value.IsSuccessful()) {
        Fill(*view, Results(standings.value));
        co_return;
    }
    co_yield ShowError("Something went wrong, please try again later.");
    view->Close(0);
}

// ---- The end

Routine Flows::OpenEnded(IViewPresenter* views) {
    StarTournamentFeatureHandler& handler = *services.handler;
    Synchronizer& synchronizer = *services.synchronizer;
    const auto isThere = [&] {
        return synchronizer.Ended().AreAvailable() &&
               synchronizer.Ended().FeatureId() == handler.GetFeatureInstanceId();
    };
    if (!isThere()) {
        synchronizer.Synchronize(true);
        co_yield RunBehind(services.dialogs->ShowProgressView(L::Get("Loading...")).View(),
                           FiberHelper::WaitUntil([&synchronizer] { return !synchronizer.IsSynchronizing(); }));
    }
    if (isThere()) {
        co_yield RunEnd(views, true);
        co_return;
    }
    co_yield ShowError("Could not get results at this point, please try again.");
    const std::string id = handler.GetFeatureInstanceId();
    if (std::exchange(tappedInVain, id) != id) co_return;
    // The tournament is left without its result. The next return to the map asks for its prize once more, as for those
    // of earlier ones.
    handler.Deactivate();
    synchronizer.Forget();
}

// Who has won no star, or comes back weeks later, hears of an end without a prize only when he asks.
Routine Flows::RunEnd(IViewPresenter* views, bool isAsked) {
    StarTournamentFeatureHandler& handler = *services.handler;
    const Results& results = services.synchronizer->Ended();
    const bool isCurrent = handler.HasActiveFeature() && results.FeatureId() == handler.GetFeatureInstanceId();
    const bool hasTakenPart = isCurrent ? handler.Participating() : results.Stars() > 0;
    if (hasTakenPart && handler.Config()->RewardOf(results.Rank())) {
        co_yield GivePrize(views, isCurrent);
        co_return;
    }
    telling->Start(TellBackend(results.FeatureId()));
    const bool isTold = isCurrent && (isAsked || (results.Stars() > 0 && !handler.IsForgotten()));
    if (isCurrent) handler.Deactivate();
    if (isTold) co_yield ShowFinalStandings(views);
    services.synchronizer->Forget();
}

Routine Flows::ShowFinalStandings(IViewPresenter* views) {
    const Handle<StarTournamentLeaderboardView> view(&ShowLeaderboard(views));
    Fill(*view, services.synchronizer->Ended());
    if (const int rank = services.synchronizer->Ended().Rank(); rank > 0) view->TellOwnPlace(rank);
    while (view) co_yield NextFrame{};  // it is gone when it has closed
}

Routine Flows::TellBackend(std::string featureId) {
    return services.requests->Present(std::move(featureId), RequestPriority::Default, {});
}

Routine Flows::GivePrize(IViewPresenter* views, bool isCurrent) {
    const std::string id = services.synchronizer->Ended().FeatureId();
    const UIViewState ended =
        views->ShowViewInstance(CreateView<StarTournamentEndedView>("StarTournamentEndedView"), {isCurrent});
    co_yield ended.WaitForClose();
    if (ended.ClosingNumber() != 1) co_return;  // asked again at the next return to the map
    // He may be signed in no more, and somebody else be here, who has ended otherwise.
    const int rank = services.synchronizer->Ended().Rank();
    const StarTournamentConfig::Reward* const reward = services.handler->Config()->RewardOf(rank);
    if (services.synchronizer->Ended().FeatureId() != id || !reward) co_return;

    const std::vector<ItemAmount> items = ItemPackageExtensions::GetGifts(reward->Items);
    const EnumeratorResult<ClaimOutcome> outcome;
    const auto ask = [=, self = shared_from_this()](EnumeratorResult<ClaimAnswer> answer) {
        return self->AskForPrize(id, items, answer);
    };
    co_yield RunBehind(services.dialogs->ShowProgressView(L::Get("Loading...")).View(),
                       services.prizes->Claim(id, ask, outcome));
    if (outcome.value != ClaimOutcome::Open) {
        if (services.handler->GetFeatureInstanceId() == id) services.handler->Deactivate();
        services.synchronizer->Forget();
    }
    if (outcome.value == ClaimOutcome::IsHis)
        co_yield views->ShowViewInstance(CreateView<TrophyRewardView>("StarTournamentRewardView"), {rank, items})
            .WaitForClose();
    else
        co_yield ShowError(outcome.value == ClaimOutcome::IsTaken
                               ? "You have already claimed the reward on another device."
                               : "Something went wrong, please try again later.");
}

Routine Flows::AskForPrize(std::string featureId, std::vector<ItemAmount> items, EnumeratorResult<ClaimAnswer> answer) {
    const EnumeratorResult<ClaimAnswer::Kind> kind;
    co_yield services.requests->Present(featureId, RequestPriority::Interactive, kind);
    answer.value = {kind.value, items, "StarTournamentReward"};
}

}  // namespace StarTournament
