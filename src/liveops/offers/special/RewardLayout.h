#pragma once

#include <vector>

#include "inventory/InventoryItem.h"
#include "ui/UILabel.h"
#include "ui/UILayouts.h"

// The rewards of an offer: the coins as a number, the others side by side.
class RewardLayout final : public Component {
public:
    static void Describe(Description<RewardLayout>& type);
    // Makes a layout from the template that fits these rewards. The caller must give it the layer of its view.
    static RewardLayout& Create(const std::vector<ItemAmount>& rewards);

    Handle<SceneObject> chest;  // the place and size that the view's treasure gets; null where it stays unchanged

private:
    Handle<UIGridLayout> grid;  // missing where there are only coins
    Handle<UILabel> coins;      // missing where there are none
};
