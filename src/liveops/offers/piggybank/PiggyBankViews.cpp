#include "liveops/offers/piggybank/PiggyBankViews.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/HeldBars.h"
#include "inventory/InventoryManager.h"
#include "inventory/RewardView.h"
#include "liveops/offers/special/RewardLayout.h"
#include "platform/L.h"
#include "presentation/SkeletalAnimationExtensions.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

using State = PiggyBankManager::PiggyBankState;

namespace {

constexpr std::string_view idle = "PiggieBankIdleCoinPop";

std::string NextFreeOpen(const PiggyBankManager& manager) {
    const int level = manager.GetNextFreeOpenLevelHumanNumber();
    return manager.IsLevelOpen(level) ? Text::Fill(L::Get("Next free open at level {0}"), {std::to_string(level)})
                                      : L::Get("Free open on the next islands");
}

}  // namespace

// ---- The bank

void PiggyBankView::Describe(Description<PiggyBankView>& type) {
    type.Extends<UIView>()
        .Field("openButton", &PiggyBankView::openButton)
        .Field("openButtonDisabled", &PiggyBankView::openButtonDisabled)
        .Field("openButtonNotAvailable", &PiggyBankView::openButtonNotAvailable)
        .Field("closeButton", &PiggyBankView::closeButton)
        .Field("tutorialButton", &PiggyBankView::tutorialButton)
        .Field("capacityIncreaseBadge", &PiggyBankView::capacityIncreaseBadge);
    type.Field("amountLabel", &PiggyBankView::amountLabel)
        .Field("capacityIncreaseLabel", &PiggyBankView::capacityIncreaseLabel)
        .Field("nextFreeOpenLabel", &PiggyBankView::nextFreeOpenLabel)
        .Field("priceToOpenLabel", &PiggyBankView::priceToOpenLabel)
        .Field("progressBar", &PiggyBankView::progressBar)
        .Field("piggy", &PiggyBankView::piggy);
    type.Message("OpenClicked", &PiggyBankView::OpenClicked)
        .Message("TutorialClicked", &PiggyBankView::TutorialClicked);
}

void PiggyBankView::Initialize(std::shared_ptr<PiggyBankManager> bank) {
    manager = std::move(bank);
    capacityIncreaseLabel->SetText(fmt::format("+{}", manager->AvailableCapacityIncrease()));
    nextFreeOpenLabel->SetText(NextFreeOpen(*manager));
    priceToOpenLabel->SetText(Text::Fill(L::Get("Or collect {0} coins to buy open."),
                                         {std::to_string(manager->Config()->CoinsRequiredForPaidOpening)}));
    ShowContent(static_cast<float>(manager->CollectedCoins()));
    ShowState(manager->GetCurrentState());
}

// The close button is hidden when the bank opens for free, so the player must open it.
void PiggyBankView::ShowState(State state) {
    shownState = state;
    const bool isFree = state == State::FreeOpening, isPaid = state == State::PaidOpening,
               isLocked = state == State::Locked;
    if (isFree) SetOpenLabel(L::Get("Open for Free"));
    if (isPaid)
        SetOpenLabel(
            Text::Fill(L::Get("Open now {0}"), {manager->GetFormattedPrice(ShopItemIdentifier::PiggyBankOpen)}));
    openButton->Owner().SetActive(isFree || isPaid);
    openButton->GetInstance<UIButton>()->clickOnEscapeKey = isFree;
    openButtonDisabled->Owner().SetActive(false);
    openButtonNotAvailable->SetActive(isLocked);
    closeButton->SetActive(isLocked || isPaid);
    tutorialButton->SetActive(isLocked || isPaid);
    capacityIncreaseBadge->SetActive(isPaid && manager->AvailableCapacityIncrease() > 0);
    nextFreeOpenLabel->Owner().SetActive(isLocked || isPaid);
    priceToOpenLabel->Owner().SetActive(isLocked);
    SkeletalAnimation& puppet = piggy->Puppet();
    if (isLocked) puppet.PlayAnimation(0, "PiggiebankJumping", true);
    if (isPaid) puppet.PlayAnimation(0, idle, true);
    if (isFree) {
        puppet.PlayAnimation(0, "PiggieBankFree", false);
        puppet.AddAnimationInQueue(0, idle, true);
    }
}

void PiggyBankView::ShowContent(float coins) {
    const float share = manager->Capacity() > 0 ? coins / static_cast<float>(manager->Capacity()) : 0;
    amountLabel->SetText(fmt::format("{} / {}", static_cast<int>(std::nearbyint(coins)), manager->Capacity()));
    progressBar->SetProgress(share);
    piggy->SetFill(share);
}

void PiggyBankView::SetOpenLabel(const std::string& text) {
    for (const auto& button : {openButton, openButtonDisabled}) button->GetInstance<ButtonWithTitle>()->SetTitle(text);
}

void PiggyBankView::EnableOpenButton(bool isEnabled) {
    openButton->Owner().SetActive(isEnabled);
    openButtonDisabled->Owner().SetActive(!isEnabled);
}

// The button is switched off, so that one click starts one opening.
void PiggyBankView::OpenClicked() {
    EnableOpenButton(false);
    OpenButtonClicked.Raise();
}

Routine PiggyBankView::AnimateEmptying(int coins) {
    const Handle<PiggyBankView> self(this);
    const HeldBars bars(*this, {{InventoryItem::Coin, coins}});
    const HeldInput held;
    co_yield OnExit{[self] {
        if (self) self->Close(0);
    }};
    SkeletalAnimation& puppet = piggy->Puppet();
    const float duration = puppet.PlayAnimation(0, "PiggieBankEmpty", false)->endTime,
                untilOpen = SkeletalAnimationExtensions::GetEventTime(puppet, "PiggieBankEmpty", "Open");
    co_yield FiberHelper::Wait(std::max(untilOpen, 0.0f));
    constexpr int mostFlyingCoins = 10;
    if (const auto bar = bars.Find(InventoryItem::Coin))
        bar->animator->GiveCoins(amountLabel->Owner().Position(), std::min(coins, mostFlyingCoins), 0.75f, {},
                                 [bar] { bar->show(InventoryManager::Instance().Coins()); });
    const float left = duration - std::max(untilOpen, 0.0f);
    co_yield FiberHelper::RunParallel(
        {FiberHelper::Wait(left), FiberAnimation::Animate(left * 0.6f, [this, coins](float share) {
             ShowContent(static_cast<float>(coins) * std::clamp(1 - share, 0.0f, 1.0f));
         })});
}

// ---- The offer

void PiggyBankOfferView::Describe(Description<PiggyBankOfferView>& type) {
    type.Extends<UIView>()
        .Field("buyButton", &PiggyBankOfferView::buyButton)
        .Field("buyButtonDisabled", &PiggyBankOfferView::buyButtonDisabled)
        .Field("capacityIncreaseLabel", &PiggyBankOfferView::capacityIncreaseLabel)
        .Field("descriptionLabel", &PiggyBankOfferView::descriptionLabel)
        .Field("rewardLayoutPivot", &PiggyBankOfferView::rewardLayoutPivot)
        .Field("piggy", &PiggyBankOfferView::piggy)
        .Message("BuyClicked", &PiggyBankOfferView::BuyClicked);
}

void PiggyBankOfferView::Initialize(const PiggyBankManager& manager) {
    const std::string title =
        Text::Fill(L::Get("Buy {0}"), {manager.GetFormattedPrice(ShopItemIdentifier::PiggyBankOffer)});
    for (const auto& button : {buyButton, buyButtonDisabled}) button->GetInstance<ButtonWithTitle>()->SetTitle(title);
    EnableBuyButton(true);
    const int increase = manager.AvailableCapacityIncrease();
    int boosters = 0;
    for (const ItemAmount& item : manager.Config()->OfferItems) boosters += item.Amount;
    capacityIncreaseLabel->SetText(fmt::format("+{}", increase));
    descriptionLabel->SetText(Text::Fill(L::Get("Increase Piggy Bank capacity by {0} coins + {1} free boosters!"),
                                         {std::to_string(increase), std::to_string(boosters)}));
    SceneObject& items = RewardLayout::Create(manager.Config()->OfferItems).Owner();
    items.SetParent(rewardLayoutPivot.Get());
    items.SetLocalPosition(vec3(0));
    items.SetLocalScale(1);
    items.SetLayerOfTree(Owner().Layer());
    piggy->Puppet().PlayAnimation(0, "PiggieBankOneFrameFree", true);
}

void PiggyBankOfferView::EnableBuyButton(bool isEnabled) {
    buyButton->Owner().SetActive(isEnabled);
    buyButtonDisabled->Owner().SetActive(!isEnabled);
}

void PiggyBankOfferView::BuyClicked() {
    EnableBuyButton(false);
    BuyOfferClicked.Raise();
}

Routine PiggyBankOfferView::AnimateItemsToInventory(std::vector<ItemAmount> items) {
    const Handle<PiggyBankOfferView> self(this);
    co_yield UIViewManager::Instance().ShowView<GenericRewardGridView>(std::move(items)).WaitForClose();
    if (self) self->Close(0);
}

// ---- How it works

void PiggyBankTutorialView::Describe(Description<PiggyBankTutorialView>& type) {
    type.Extends<UIView>()
        .Field("howItWorksDescription", &PiggyBankTutorialView::howItWorksDescription)
        .Field("unlockNowDescription", &PiggyBankTutorialView::unlockNowDescription)
        .Field("nextFreeOpenLabel", &PiggyBankTutorialView::nextFreeOpenLabel)
        .Field("piggy", &PiggyBankTutorialView::piggy);
}

void PiggyBankTutorialView::Initialize(const PiggyBankManager& manager) {
    piggy->Puppet().PlayAnimation(0, idle, true);
    piggy->SetFill(manager.Progress());
    howItWorksDescription->SetText(
        Text::Fill(L::Get("The Piggy collects coins when you play. Claim the coins for free at every {0}th level!"),
                   {std::to_string(manager.Config()->Interval)}));
    unlockNowDescription->SetText(Text::Fill(L::Get("Can't wait? Collect at least {0} coins to unlock the Piggy and "
                                                    "increase its max capacity for a small fee!"),
                                             {std::to_string(manager.Config()->CoinsRequiredForPaidOpening)}));
    nextFreeOpenLabel->SetText(NextFreeOpen(manager));
}
