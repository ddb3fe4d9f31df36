#include "liveops/offers/vip/VipViews.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "inventory/HeldBars.h"
#include "inventory/IInventoryManager.h"
#include "liveops/offers/VipManager.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "shop/PurchaseAcknowledgementView.h"
#include "shop/ShopViewHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/Dialogs.h"
#include "ui/HeldInput.h"
#include "ui/UIViewManager.h"

namespace {

std::shared_ptr<VipManager> Manager() { return ManagerRepository::Get<VipManager>(); }

ShopItem SoldSubscription() {
    return ManagerRepository::Get<ShopSystem>()->shopManager->GetShopItem(ShopItemIdentifier::Vip).value_or(ShopItem());
}

}  // namespace

void VipProgramUnlockedView::Describe(Description<VipProgramUnlockedView>& type) {
    type.Extends<UIView>().Message("Dismiss", &UIView::CloseWith<0>);
}

// ---- The offer

void VipProgramNotSubscriberView::Describe(Description<VipProgramNotSubscriberView>& type) {
    type.Extends<UIView>()
        .Field("pivotLocked", &VipProgramNotSubscriberView::pivotLocked)
        .Field("pivotUnlocked", &VipProgramNotSubscriberView::pivotUnlocked)
        .Field("lockedDescription", &VipProgramNotSubscriberView::lockedDescription)
        .Field("bonusDescription", &VipProgramNotSubscriberView::bonusDescription)
        .Field("days", &VipProgramNotSubscriberView::days)
        .Field("buyButton", &VipProgramNotSubscriberView::buyButton);
    type.Message("ButtonCloseClicked", &VipProgramNotSubscriberView::ButtonCloseClicked)
        .Message("ButtonBuyClicked", &VipProgramNotSubscriberView::ButtonBuyClicked);
}

void VipProgramNotSubscriberView::ViewLoad(const ViewParameters&) {
    processingPurchase = false;
    if (!ManagerRepository::Has<VipManager>()) return;
    const std::string subscriptionDays = std::to_string(VipManager::TOTAL_SUBSCRIPTION_DAYS);
    const bool isUnlocked = Manager()->IsVipProgramUnlocked();
    pivotLocked->SetActive(!isUnlocked);
    pivotUnlocked->SetActive(isUnlocked);
    bonusDescription->SetText(Text::Fill(L::Get("A present now, then one a day for {0} days!"), {subscriptionDays}));
    days->SetText(subscriptionDays);
    if (isUnlocked)
        InitializeReadyView();
    else
        InitializeNotReadyView();
}

void VipProgramNotSubscriberView::InitializeReadyView() {
    const auto shop = ManagerRepository::Get<ShopSystem>();
    ShowPrice();
    if (!shop->products) return;
    pricesUpdated = shop->products->StoreProductsUpdated.Subscribe([this] { ShowPrice(); });
    shop->AskForPrices();
}

void VipProgramNotSubscriberView::ShowPrice() {
    const auto product = ManagerRepository::Get<ShopSystem>()->FindProduct(SoldSubscription());
    if (auto* button = buyButton->GetInstance<ButtonWithTitle>())
        button->SetTitle(product ? product->FormattedPrice() : "-");
}

void VipProgramNotSubscriberView::InitializeNotReadyView() {
    lockedDescription->SetText(
        Text::Fill(L::Get("Unlocks at level {0}"), {std::to_string(Manager()->Config()->LevelRequiredForVip)}));
}

void VipProgramNotSubscriberView::ButtonCloseClicked() {
    if (!processingPurchase) Close(0);
}
void VipProgramNotSubscriberView::ButtonBuyClicked() {
    if (!std::exchange(processingPurchase, true)) FiberCtrl::Pool().Run(Purchase(this));
}

// The purchase goes on when the view is closed, and the player gets what he has paid for.
Routine VipProgramNotSubscriberView::Purchase(Handle<VipProgramNotSubscriberView> view) {
    const EnumeratorResult<InAppPurchase::PurchaseStatus> status;
    co_yield ManagerRepository::Get<ShopSystem>()->Buy(SoldSubscription(), status);
    if (view) view->processingPurchase = false;
    if (status != InAppPurchase::PurchaseStatus::Succeeded) co_return;

    co_yield UIViewManager::Instance().ShowView<PurchaseAcknowledgementView>().WaitForClose();
    if (!view || view->IsClosing()) co_return;
    view->Close(0);
    UIViewManager::Instance().ShowView<VipProgramSubscriberView>();
}

// ---- The box

void VipBox::Describe(Description<VipBox>& type) { type.Extends<Component>().Field("discoBall", &VipBox::discoBall); }
void VipBox::Close() { discoBall->PlayAnimation(0, "Idle", true, true); }
Routine VipBox::Open() {
    const auto opening = discoBall->PlayAnimation(0, "VICDiscoBall_Open", false);
    co_yield FiberHelper::Wait(opening ? opening->endTime : 0);
}

// ---- The gifts

void VipProgramSubscriberView::Describe(Description<VipProgramSubscriberView>& type) {
    type.Extends<UIView>()
        .Field("waitTimer", &VipProgramSubscriberView::waitTimer)
        .Field("days", &VipProgramSubscriberView::days)
        .Field("unit", &VipProgramSubscriberView::unit)
        .Field("claimDescription", &VipProgramSubscriberView::claimDescription)
        .Field("pivotClaim", &VipProgramSubscriberView::pivotClaim)
        .Field("pivotWait", &VipProgramSubscriberView::pivotWait)
        .Field("calendar", &VipProgramSubscriberView::calendar)
        .Field("dialog", &VipProgramSubscriberView::dialog)
        .Field("box", &VipProgramSubscriberView::box)
        .Field("rewardGrid", &VipProgramSubscriberView::rewardGrid);
    type.Message("ButtonClaimClicked", &VipProgramSubscriberView::ButtonClaimClicked)
        .Message("ButtonCloseClicked", &UIView::CloseWith<0>);
}

void VipProgramSubscriberView::ViewLoad(const ViewParameters&) {
    if (ManagerRepository::Has<VipManager>()) UpdateUIFromState();
}
void VipProgramSubscriberView::Update() {
    if (std::exchange(needUpdateUI, false)) UpdateUIFromState();
}
void VipProgramSubscriberView::ViewWillDisappear() {
    logicFiber->Terminate();
    animFiber->Terminate();
}

void VipProgramSubscriberView::UpdateUIFromState() {
    const auto manager = Manager();
    if (!manager->UserIsVip()) return Close(0);
    const bool isPending = manager->IsBonusPending();
    ShowDaysLeft();
    rewardGrid->Clear();
    box->Close();
    pivotClaim->SetActive(isPending);
    pivotWait->SetActive(!isPending);
    dialog->GetInstance<DialogFrame>()->SetHasCloseButton(!isPending);
    const int bonuses = manager->GetNumberOfPendingBonuses();
    claimDescription->SetText(bonuses > 1 ? Text::Fill(L::Get("{0} presents are waiting!"), {std::to_string(bonuses)})
                                          : L::Get("Your present is here!"));
    if (!isPending) logicFiber->Start(WaitForNextBonus());
}

void VipProgramSubscriberView::ShowDaysLeft() {
    const int left = Manager()->GetDaysLeft();
    days->SetText(std::to_string(left));
    unit->SetText(L::Get(left == 1 ? "day" : "days"));
}

Routine VipProgramSubscriberView::WaitForNextBonus() {
    while (!Manager()->IsBonusPending()) {
        waitTimer->SetText(Manager()->GetSecondsLeftUntilNextBonusStr());
        co_yield FiberHelper::Wait(0.5f);
    }
    needUpdateUI = true;
}

void VipProgramSubscriberView::ButtonClaimClicked() {
    if (logicFiber->IsTerminated()) logicFiber->Start(ClaimReward());
}

Routine VipProgramSubscriberView::ClaimReward() {
    const auto bonus = ItemPackageExtensions::GetMergedItems(Manager()->GivePendingBonus());
    const HeldBars bars(*this, bonus);  // held until the box is open and all gifts have arrived
    if (!bonus.empty()) co_yield AnimateBonus(bonus);
    needUpdateUI = true;
}

Routine VipProgramSubscriberView::AnimateBonus(std::vector<ItemAmount> bonus) {
    const HeldInput held;
    pivotClaim->SetActive(false);
    SoundDatabase::Instance().vipReward.Play();
    co_yield box->Open();
    rewardGrid->InitializeInRows(bonus);
    co_yield FiberHelper::Wait(0.2f);
    co_yield rewardGrid->Animate(false, true);
    SoundDatabase::Instance().vipRewardBling.Play();
    ShowDaysLeft();
    AnimCalendarWobble();
}

void VipProgramSubscriberView::AnimCalendarWobble() {
    animFiber->Start(FiberAnimation::ScaleTransform(calendar, vec3(0.7f), vec3(1), Curve::EaseInOut(0, 0, 1, 1), 1));
}
