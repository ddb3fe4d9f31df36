#include "liveops/mapevents/MapEventTypes.h"

#include "base/TypeRegistry.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/mapevents/HardLevels.h"
#include "liveops/mapevents/ReengagementReward.h"
#include "liveops/mapevents/comeback/ReengagementViews.h"
#include "liveops/mapevents/difference/FindTheDifferenceGameView.h"
#include "liveops/mapevents/difference/Views.h"
#include "liveops/mapevents/hardlevels/HardLevelsView.h"
#include "liveops/mapevents/levelrush/LevelRushMap.h"
#include "liveops/mapevents/links/FacebookEngagementRewardsClaimView.h"

void RegisterMapEventTypes() {
    TypeRegistry::Add(MakeTypeModule<HardLevelsInstanceCustomData, HardLevelsView>("hard levels"));
    TypeRegistry::Add(MakeTypeModule<LevelRushInstanceCustomData, LevelRushPresent, LevelRushStartView,
                                     LevelRushPresentInfoView, LevelRushEndedView>("level rush"));
    TypeRegistry::Add(MakeTypeModule<FindTheDifferenceInstanceCustomData, FindTheDifferenceCustomData,
                                     FindTheDifferenceItem, FindTheDifferencePuzzle, FindTheDifferenceGameView,
                                     FindTheDifferenceStartView, FindTheDifferenceFailedView>("find the difference"));
    TypeRegistry::Add(MakeTypeModule<ReengagementRewardManager::PersistableState, ReengagementRewardsView,
                                     ReengagementRewardsGateView>("comeback"));
    TypeRegistry::Add(MakeTypeModule<FacebookEngagementRewardsClaimView>("links"));
}
