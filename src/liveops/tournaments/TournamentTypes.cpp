#include "liveops/tournaments/TournamentTypes.h"

#include "base/TypeRegistry.h"
#include "liveops/tournaments/ranked/TicketShopView.h"
#include "liveops/tournaments/ranked/TournamentMapFlow.h"
#include "liveops/tournaments/unused/OtherTournamentViews.h"

void RegisterTournamentTypes() {
    TypeRegistry::Add(
        MakeTypeModule<TournamentSetup, TournamentRankButtons, TicketPanel, TournamentSelectView, TournamentLockedView,
                       TournamentUnlockedView, TournamentTutorialView, TicketShopItem, TicketShopView>("tournament"));
    TypeRegistry::Add(
        MakeTypeModule<Tournament::PersistableState, TournamentRewardItem, TournamentInfoView, TournamentEndedView,
                       TournamentLeaderboardItem, TournamentLeaderboardView, TournamentDot, TournamentViewButtons,
                       TicketEarnedView, TournamentSubmitScoreView>("results of tournaments"));
}
