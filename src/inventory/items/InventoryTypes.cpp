#include "inventory/InventoryTypes.h"

#include "base/TypeRegistry.h"
#include "inventory/InventoryManager.h"
#include "inventory/LivesOverlay.h"
#include "inventory/RewardView.h"
#include "inventory/rewards/AddToInventoryView.h"

void RegisterInventoryTypes() {
    TypeRegistry::Add(MakeTypeModule<InventoryItemMetaData, InventoryManager::PersistableState,            //
                                     CoinsAnimator, CoinsButton, CurrencyOverlay, LifeBar, LivesOverlay,   //
                                     RewardItem, SagaRewardGrid, AddToInventoryView, DefaultRewardTarget,  //
                                     RewardView, GenericRewardGridView>("inventory"));
}
