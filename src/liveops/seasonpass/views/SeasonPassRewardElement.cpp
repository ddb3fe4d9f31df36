#include "liveops/seasonpass/views/SeasonPassRewardElement.h"

#include <algorithm>

#include "inventory/InventoryManager.h"
#include "liveops/seasonpass/SeasonPassSpecialRewards.h"
#include "liveops/seasonpass/views/SeasonPassTrack.h"
#include "runtime/FiberHelper.h"

void SeasonPassMainViewRewardElement::Describe(Description<SeasonPassMainViewRewardElement>& type) {
    using Element = SeasonPassMainViewRewardElement;
    type.Extends<Component>()
        .Field("card", &Element::card)
        .Field("rewardIcon", &Element::rewardIcon)
        .Field("singleItemRewardIcon", &Element::singleItemRewardIcon)
        .Field("rewardAmount", &Element::rewardAmount)
        .Field("seasonPassRewardsPreview", &Element::seasonPassRewardsPreview)
        .Field("chest", &Element::chest)
        .Field("chestSkins", &Element::chestSkins)
        .Field("lock", &Element::lock)
        .Field("bounce", &Element::bounce)
        .Field("checkMark", &Element::checkMark)
        .Field("claimButton", &Element::claimButton)
        .Field("effects", &Element::effects)
        .Message("CardClicked", &Element::CardClicked)
        .Message("ClaimClicked", &Element::ClaimClicked);
}

void SeasonPassMainViewRewardElement::Show(const State& state) {
    category = state.category;
    stage = state.stage->Stage;
    canClaim = state.canClaim;
    const bool isFree = category == SeasonPassRewardsCategoryEnum::Free;
    const SeasonPassRewards& rewards = state.stage->Rewards(category);
    hasBubble = rewards.size() > 1;
    Owner().SetActive(!rewards.empty());
    if (rewards.empty()) return;

    card->SetSpriteName(state.isClaimed ? "cardDone" : canClaim ? "cardReady" : isFree ? "cardFree" : "cardPremium");
    ShowContent(rewards, isFree ? state.stage->FreeRewardChest : state.stage->PremiumRewardChest, state.isClaimed);
    checkMark->SetActive(state.isClaimed);
    lock->Owner().SetActive(state.isLocked);
    lock->Sample(0);
    claimButton->SetActive(canClaim);
    effects->SetActive(canClaim && state.hasEffects);
    if (canClaim)
        bounce->Play();
    else
        bounce->Stop(), bounce->Sample(0);
}

void SeasonPassMainViewRewardElement::ShowContent(const SeasonPassRewards& rewards, int chestTier, bool isClaimed) {
    const auto& [itemId, specialItemId, amount, spotlight] = rewards.front();
    const bool isChest = rewards.size() > 1, isItem = !isChest && specialItemId.empty();
    const bool isSingle = isItem && amount == 1;
    rewardIcon->Owner().SetActive(isItem && !isSingle);
    rewardAmount->Owner().SetActive(isItem && !isSingle);
    singleItemRewardIcon->Owner().SetActive(isSingle);
    seasonPassRewardsPreview->SetActive(!isChest && !isItem);
    chest->Owner().SetActive(isChest);
    if (isItem) {
        const InventoryDisplayHelper display(InventoryManager::Instance());
        const ItemAmount reward{InventoryItem(itemId), amount};
        display.SetSpriteForItem(isSingle ? *singleItemRewardIcon : *rewardIcon, reward.ItemId);
        rewardAmount->SetText(display.GetFormattedQuantity(reward));
    } else if (isChest && !chestSkins.empty()) {
        // If the tier isn't set or has no picture, the nearest one is shown.
        const int skin = std::clamp(chestTier, 1, static_cast<int>(chestSkins.size())) - 1;
        chest->SetSkinName(chestSkins[static_cast<std::size_t>(skin)]);
        chest->PlayAnimation(0, isClaimed ? "open empty" : canClaim ? "Ready" : "closed cycle", true, true);
    }
}

void SeasonPassMainViewRewardElement::ClaimReward() {
    if (canClaim) Owner().GetAbove<SeasonPassTrack>()->ClaimReward(*this);
}

void SeasonPassMainViewRewardElement::CardClicked() {
    if (hasBubble)
        Owner().GetAbove<SeasonPassTrack>()->ToggleBubble(*this);
    else
        ClaimReward();
}

void SeasonPassMainViewRewardElement::ShowAsClaimed() {
    canClaim = false;
    card->SetSpriteName("cardDone");
    checkMark->SetActive(true);
    checkMark->Need<ClipAnimation>().Play();
    claimButton->SetActive(false);
    effects->SetActive(false);
    bounce->Stop();
    bounce->Sample(0);
    if (!chest->Owner().IsActive()) return;
    chest->PlayAnimation(0, "open", false, true);
    chest->AddAnimationInQueue(0, "open empty", true);
}

Routine SeasonPassMainViewRewardElement::AnimateGoldPassUnlock() {
    if (!lock->Owner().IsActive()) co_return;
    lock->Play();
    co_yield FiberHelper::Wait(lock->Length());
}
