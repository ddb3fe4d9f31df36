#pragma once

#include <string>
#include <vector>

#include "inventory/InventoryItem.h"
#include "ui/UILabel.h"

// Where rewards of some kinds land: a panel that comes in while they fly, such as the bar of the boosters. A component
// at the root of the panel's template, which is listed among the RewardPanels.
class IRewardTarget {
public:
    virtual ~IRewardTarget() = default;

    virtual void Initialize() = 0;  // before a new run of rewards
    // Null for an item that it doesn't show.
    virtual SceneObject* TryGetTransformTarget(InventoryItem item) = 0;
    virtual UILabel* TryGetAmountLabel(InventoryItem item) = 0;
    // While rewards fly, the amounts of the panel are set from outside.
    virtual void DisableInventoryListeners() = 0;
    virtual void ReEnableInventoryListeners() = 0;
};

// The templates of all such panels. The game registers them in the ManagerRepository.
struct RewardPanels {
    std::vector<std::string> templates;
};
