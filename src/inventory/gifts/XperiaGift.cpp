#include "inventory/XperiaGift.h"

#include "base/Text.h"
#include "inventory/IInventoryManager.h"
#include "platform/L.h"
#include "platform/SystemInfo.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/Dialogs.h"

namespace {

constexpr const char* rewardedKey = "XperiaUserRewarded";

std::vector<ItemAmount> Gift() {
    return {{InventoryItem::BoosterSuperAim, 3}, {InventoryItem::BoosterRainbowBubble, 3}};
}

}  // namespace

// ---- The rule

bool XperiaGiftPopupManager::ShouldShowPopup() const {
    return Text::ToLower(SystemInfoHelper::Manufacturer()).contains("sony") &&
           !VantrelPlayerPrefs::GetBool(rewardedKey);
}

void XperiaGiftPopupManager::TryShowPopup(int, MapPopupFlow& flow) {
    if (ShouldShowPopup()) flow.AddPopup(ShowPopup());
}

// The gift is marked as given before it is added. If the game ends in between, it is lost rather than given twice.
Routine XperiaGiftPopupManager::ShowPopup() {
    VantrelPlayerPrefs::SetBool(rewardedKey, true);
    inventory->Add(Gift(), "XperiaGift");
    co_yield UIViewManager::Instance()
        .ShowView<XperiaGiftRewardView>(RewardView::Input{L::Get("Xperia Bonus!"), Gift()})
        .WaitForClose();
}

// ---- The view

void XperiaGiftRewardView::Describe(Description<XperiaGiftRewardView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &XperiaGiftRewardView::dialog)
        .Field("rewardGrid", &XperiaGiftRewardView::rewardGrid)
        .Field("claimButton", &XperiaGiftRewardView::claimButton)
        .Message("Claim", &XperiaGiftRewardView::Claim);
}

void XperiaGiftRewardView::ViewLoad(const ViewParameters&) {
    const auto* input = Parameter<RewardView::Input>(0);
    if (!input) return;
    dialog->GetInstance<DialogFrame>()->SetTitle(input->title);
    rewardGrid->GetInstance<SagaRewardGrid>()->InitializeInRows(input->rewards);
}

void XperiaGiftRewardView::Claim(UIEvent&) {
    if (claimButton->Owner().IsActiveSelf()) fiber->Start(FlyRewards());
}

Routine XperiaGiftRewardView::FlyRewards() {
    claimButton->Owner().SetActive(false);
    co_yield rewardGrid->GetInstance<SagaRewardGrid>()->Animate(true, true);
    Close(1);
}
