#pragma once

#include <memory>
#include <string>

#include "liveops/tournaments/StarTournament.h"
#include "liveops/tournaments/star/Results.h"
#include "liveops/tournaments/star/StarSubmitter.h"
#include "liveops/tournaments/star/Synchronizer.h"
#include "platform/MapNews.h"
#include "ui/Dialogs.h"

class StarTournamentLeaderboardView;

namespace StarTournament {

// What the player is led through: the news of a tournament, its standings, its end. The views are shown by whom the
// caller names.
class Flows final : public std::enable_shared_from_this<Flows> {
public:
    struct Services {
        std::shared_ptr<StarTournamentFeatureHandler> handler;
        std::shared_ptr<CloudRequests> requests;
        std::shared_ptr<StarSubmitter> submitter;
        std::shared_ptr<Synchronizer> synchronizer;
        std::shared_ptr<PresentClaims> prizes;
        std::shared_ptr<IMainProgression> progression;
        std::shared_ptr<IDialogViewProvider> dialogs;
        std::shared_ptr<MapNews> news;
    };
    explicit Flows(Services services) : services(std::move(services)) {}

    // Called when the map has come. Tells of a new tournament, or how one has ended.
    Routine RunByItself(IViewPresenter* views);
    Routine ShowStart(IViewPresenter* views);
    // From the button beside the map: the standings of now, or the end.
    Routine RunFromButton(IViewPresenter* views);

private:
    Routine ShowStandings(IViewPresenter* views);
    Routine FetchStandings(Handle<StarTournamentLeaderboardView> view);
    Routine OpenEnded(IViewPresenter* views);
    Routine RunEnd(IViewPresenter* views, bool isAsked);
    Routine ShowFinalStandings(IViewPresenter* views);
    Routine GivePrize(IViewPresenter* views, bool isCurrent);
    Routine AskForPrize(std::string featureId, std::vector<ItemAmount> items, EnumeratorResult<ClaimAnswer> answer);
    Routine TellBackend(std::string featureId);  // that the player knows how it has ended
    Routine ShowError(std::string message);

    StarTournamentLeaderboardView& ShowLeaderboard(IViewPresenter* views);
    void Fill(StarTournamentLeaderboardView& view, const Results& results) const;

    Services services;
    std::string tappedInVain;  // the last one that had ended, and whose standings didn't come
    std::shared_ptr<Fiber> telling = std::make_shared<Fiber>();
};

}  // namespace StarTournament
