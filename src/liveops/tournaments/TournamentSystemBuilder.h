// The tournament with tickets: six levels on a map of their own, and fifty players who play the same. It stands in the
// boot list, and is found as ITournament and ITournamentCloud.
#pragma once

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "map/EventEntrance.h"
#include "map/MapFlow.h"
#include "platform/MapPopupManager.h"

struct TournamentSystem {
    std::shared_ptr<Tournament> tournament;  // for its own views
    std::shared_ptr<ITournament> door;
    std::shared_ptr<ITournamentCloud> cloud;
};
struct TournamentSystemBuilder final
    : SystemBuilder<TournamentSystem, IAccount, RequestFactory, IInventoryManager, PresentPlayer, ILivesManager,
                    ITimeTracker, IConfigurationManager, IUserSettings, IMainProgression, IGameEventManager, IAnalytics,
                    IApplicationLifeCycleEvents, MapFacade, IMapPopupManager, EventEntrances, IConstantsProvider> {
    TournamentSystem Build();
};
