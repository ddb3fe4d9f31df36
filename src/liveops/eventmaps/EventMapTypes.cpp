#include "liveops/eventmaps/EventMapTypes.h"

#include "base/TypeRegistry.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/eventmaps/OneLifeChallenge.h"
#include "liveops/eventmaps/SlidesAndLadders.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/eventmaps/feature/MapFeatureViews.h"
#include "liveops/eventmaps/quest/DailyQuestDialog.h"
#include "liveops/eventmaps/quest/DailyQuestSagaView.h"
#include "liveops/eventmaps/row/OneLifeChallengeLevelResultView.h"
#include "liveops/eventmaps/slides/SlidesAndLaddersViews.h"

// Each event adds a module of its own.
void RegisterEventMapTypes() {
    TypeRegistry::Add(MakeTypeModule<MapFeatureStartView>("event maps"));
    TypeRegistry::Add(MakeTypeModule<TreasureHuntInstanceCustomData>("treasure hunt"));
    TypeRegistry::Add(MakeTypeModule<OneLifeChallengeInstanceCustomData, OneLifeChallengeLevelResultDot,
                                     OneLifeChallengeLevelResultView>("one-life challenge"));
    TypeRegistry::Add(
        MakeTypeModule<SlidesAndLaddersInstanceCustomData, SlidesAndLaddersPersistableState, LevelConnection,
                       SlidesAndLaddersSetup, SlidesAndLaddersWheel, SlidesAndLaddersWheelFace,
                       SlidesAndLaddersMapButtonView, SlidesAndLaddersLevelDot, SlidesAndLaddersWay,
                       SlidesAndLaddersInfoView, SlidesAndLaddersWheelRewardView>("slides and ladders"));
    TypeRegistry::Add(
        MakeTypeModule<DailyQuest::PersistableState, DailyQuest::PublicState, DailyQuestSpline, DailyQuestNode,
                       DailyQuestRewardBubble, DailyQuestSagaView, DailyQuestDialog>("daily quest"));
}
