#include "liveops/seasonpass/SeasonPassTypes.h"

#include "base/TypeRegistry.h"
#include "liveops/seasonpass/SeasonPassData.h"
#include "liveops/seasonpass/model/SeasonPassPoints.h"
#include "liveops/seasonpass/unused/SeasonPassGameBoardWidget.h"
#include "liveops/seasonpass/views/SeasonPassDialog.h"
#include "liveops/seasonpass/views/SeasonPassMainView.h"
#include "liveops/seasonpass/views/SeasonPassMapButton.h"
#include "liveops/seasonpass/views/SeasonPassQuitConsequencesDisplay.h"
#include "liveops/seasonpass/views/SeasonPassRewardsWidget.h"

void RegisterSeasonPassTypes() {
    TypeRegistry::Add(
        MakeTypeModule<SeasonPassInstanceCustomData, SeasonPassTypeCustomData, MapAttemptsProviderPersistableState>(
            "season pass"));
    TypeRegistry::Add(MakeTypeModule<SeasonPassMainView, SeasonPassTrack, SeasonPassMainViewColumnTemplate,
                                     SeasonPassMainViewRewardElement, SeasonPassProgressionBar, SeasonPassRewardBubble,
                                     SeasonPassSpotlight, SeasonPassRewardsWidget>("season pass track"));
    TypeRegistry::Add(
        MakeTypeModule<SeasonPassDialog, SeasonPassOfferView, SeasonPassEndedView, SeasonPassPurchaseRewardView,
                       SeasonPassPointsInfoView, SeasonPassMapButton, SeasonPassQuitConsequencesDisplay,
                       SeasonPassGameBoardWidget>("dialogs of the season"));
}
