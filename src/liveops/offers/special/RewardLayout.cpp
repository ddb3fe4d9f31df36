#include "liveops/offers/special/RewardLayout.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "inventory/SagaRewardGrid.h"
#include "liveops/offers/special/OfferRewards.h"

void RewardLayout::Describe(Description<RewardLayout>& type) {
    type.Extends<Component>()
        .Field("grid", &RewardLayout::grid)
        .Field("coins", &RewardLayout::coins)
        .Field("chest", &RewardLayout::chest);
}

RewardLayout& RewardLayout::Create(const std::vector<ItemAmount>& rewards) {
    const auto coinEntries = std::ranges::count_if(rewards, OfferRewards::IsCoinItem);
    const auto others = std::ssize(rewards) - coinEntries;
    const char* name = others == 0        ? "RewardLayoutCoinsOnly"
                       : coinEntries == 0 ? "RewardLayoutBoostersOnly"
                                          : "RewardLayoutBoostersAndCoins";
    auto& layout = Resources::Clone(std::string("SpecialOffers/") + name).Need<RewardLayout>();
    if (coinEntries > 0) layout.coins->SetText(OfferRewards::GetFormattedCoinsAmount(rewards));
    if (others == 0) return layout;
    layout.grid->numColums = others > (coinEntries > 0 ? 2 : 4) ? 3 : 2;
    const RewardItemFactory factory(ManagerRepository::Get<IInventoryManager>());
    for (int i = 0; const ItemAmount& reward : rewards) {
        if (OfferRewards::IsCoinItem(reward)) continue;
        SceneObject& item = factory.CreateBoosterItem(reward).Owner();
        item.SetName(fmt::format("{:02}", i++));  // the layout goes by the names
        item.SetParent(&layout.grid->Owner());
        item.SetLocalPosition(vec3(0));
    }
    layout.grid->Get<UIElement>()->DoLayout();
    return layout;
}
