#include "inventory/InventoryTypes.h"

#include "base/TypeRegistry.h"
#include "inventory/BoosterUnlocked.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/EventRewardView.h"
#include "inventory/GimmeView.h"
#include "inventory/InventoryManager.h"
#include "inventory/LivesOverlay.h"
#include "inventory/XperiaGift.h"
#include "inventory/boosters/BoostersForSaga.h"
#include "inventory/rewards/AddToInventoryView.h"
#include "inventory/rewards/RewardFlowViews.h"
#include "inventory/rewards/RewardIndicator.h"
#include "presentation/PresentationTypes.h"

void RegisterInventoryTypes() {
    RegisterPresentationTypes();
    TypeRegistry::Add(MakeTypeModule<InventoryItemMetaData, BoosterMetaData, InventoryManager::PersistableState,
                                     BoostersForSaga::PersistableState,                                    //
                                     CoinsAnimator, CoinsButton, CurrencyOverlay, LifeBar, LivesOverlay,   //
                                     RewardItem, SagaRewardGrid, AddToInventoryView, DefaultRewardTarget,  //
                                     RewardView, GenericRewardGridView, EventRewardView, XperiaGiftRewardView,
                                     BoosterUnlockedView,                                                       //
                                     InventoryCollectTarget, InventoryLabel, RewardItemsView, GiftRewardsView,  //
                                     RewardIndicatorBase, GimmeView, GimmeItemSelectionItem>("inventory"));
}
