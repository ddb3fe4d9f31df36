#include "map/GateFlow.h"

#include "inventory/InventoryManager.h"
#include "inventory/RewardView.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

Routine GateFlow::Run() {
    if (!gates->PlayerOnGate()) co_return;  // passed since the tap: two taps at once, or news from another device
    const std::vector<ItemAmount> rewards = gates->CurrentRewards();
    nextDotIndexToOpen = gates->GetCurrentGate().Index() + 1;
    // The reward belongs to the player in the same step in which the gate is passed.
    for (const ItemAmount& reward : rewards) InventoryManager::Instance().Add(reward.ItemId, reward.Amount, "gate");
    gates->UnlockGate();
    progression->Save();
    co_yield UIViewManager::Instance()
        .ShowView<RewardView>(RewardView::Input{L::Get("Gate Unlocked!"), rewards})
        .WaitForClose();
}
