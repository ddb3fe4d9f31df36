#include "inventory/XperiaGift.h"

#include "base/Text.h"
#include "inventory/IInventoryManager.h"
#include "platform/L.h"
#include "platform/MapPopup.h"
#include "platform/SystemInfo.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "ui/Dialogs.h"

namespace {

constexpr const char* rewardedKey = "XperiaUserRewarded";

std::vector<ItemAmount> Gift() {
    return {{InventoryItem::BoosterSuperAim, 3}, {InventoryItem::BoosterRainbowBubble, 3}};
}

// The gift is marked as given before it is added. If the game ends in between, it is lost rather than given twice.
Routine GiveXperiaGift(std::shared_ptr<IInventoryManager> inventory) {
    VantrelPlayerPrefs::SetBool(rewardedKey, true);
    inventory->Add(Gift(), "XperiaGift");
    co_yield UIViewManager::Instance()
        .ShowView<XperiaGiftRewardView>(RewardView::Input{L::Get("Xperia Bonus!"), Gift()})
        .WaitForClose();
}

}  // namespace

std::shared_ptr<IMapPopup> MakeXperiaGiftPopup(const std::shared_ptr<IInventoryManager>& inventory) {
    return std::make_shared<MapPopup>("XperiaGiftPopupManager", [=](int, MapPopupFlow& flow) {
        const bool isSony = Text::ToLower(SystemInfoHelper::Manufacturer()).contains("sony");
        if (isSony && !VantrelPlayerPrefs::GetBool(rewardedKey)) flow.AddPopup(GiveXperiaGift(inventory));
    });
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

void XperiaGiftRewardView::Claim() {
    if (claimButton->Owner().IsActiveSelf()) fiber->Start(FlyRewards());
}

Routine XperiaGiftRewardView::FlyRewards() {
    claimButton->Owner().SetActive(false);
    co_yield rewardGrid->GetInstance<SagaRewardGrid>()->Animate(true, true);
    Close(1);
}
