#include "liveops/seasonpass/views/SeasonPassRewardsWidget.h"

#include <algorithm>

#include "engine/assets/Resources.h"
#include "inventory/SagaRewardGrid.h"
#include "ui/UIListPanels.h"
#include "ui/UISetup.h"

void SeasonPassRewardsWidget::Describe(Description<SeasonPassRewardsWidget>& type) {
    type.Extends<Component>().Field("header", &SeasonPassRewardsWidget::header);
}

void SeasonPassRewardsWidget::Initialize(const SeasonPassRewards& rewards) {
    std::vector<ItemAmount> others;
    for (const auto& reward : rewards) {
        if (reward.SpecialItemId.empty()) others.push_back({InventoryItem(reward.ItemId), reward.Amount});
    }
    others = ItemPackageExtensions::GetMergedItems(others);
    const auto second = std::ranges::stable_partition(others, [](const ItemAmount& reward) {
        return reward.ItemId == InventoryItem::Coin || reward.ItemId == InventoryItem::UnlimitedLives;
    });

    auto& list = *Owner().GetInTree<UIListPanel>(true);
    const auto addRow = [&](auto begin, auto end) {
        SceneObject& row = Resources::Clone("SeasonPass/RewardsRow");
        const bool isAlone = !header && end - begin == std::ssize(others);  // it stands in the middle
        if (isAlone) row.Need<UIElement>().SetSize(GetElementSize(list.Owner()));
        for (auto reward = begin; reward != end; ++reward) {
            SceneObject& card = SceneObject::Clone(*UISetup::Get().defaultRewardItem, &row);
            card.Need<RewardItem>().Show(*reward);
        }
        list.AddToContent(row.Need<UIElement>());
    };
    list.BeginAdding();
    if (header) {
        SceneObject& copy = SceneObject::Clone(*header);
        copy.SetActive(true);
        list.AddToContent(copy.Need<UIElement>());
    }
    if (second.begin() != others.begin()) addRow(others.begin(), second.begin());
    for (auto row = second.begin(); row != others.end();) {
        const auto end = row + std::min<std::ptrdiff_t>(3, others.end() - row);
        addRow(row, end);
        row = end;
    }
    list.EndAdding();
}
