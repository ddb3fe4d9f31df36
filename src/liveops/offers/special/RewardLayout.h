#pragma once

#include <vector>

#include "inventory/InventoryItem.h"
#include "ui/UILabel.h"
#include "ui/UILayouts.h"

// The rewards of an offer: the coins as a number, the others side by side.
class RewardLayout final : public Component {
public:
    static void Describe(Description<RewardLayout>& type);
    // Chooses the template that has room for just these. Whoever puts it into a view gives it the view's layer.
    static RewardLayout& Create(const std::vector<ItemAmount>& rewards);

    Handle<SceneObject> chest;  // where the view's treasure stands, and how large; missing where it stays as it is

private:
    Handle<UIGridLayout> grid;  // missing where there are only coins
    Handle<UILabel> coins;      // missing where there are none
};
