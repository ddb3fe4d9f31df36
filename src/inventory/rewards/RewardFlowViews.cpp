#include "inventory/rewards/RewardFlowViews.h"

#include "base/Errors.h"
#include "boot/BuilderOf.h"
#include "engine/assets/Resources.h"
#include "inventory/RewardsFactorySystemBuilder.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

namespace {

std::string SkinOf(GiftRewardTier tier) {
    if (tier == GiftRewardTier::Gold || tier == GiftRewardTier::Diamond) return "Gold";
    return tier == GiftRewardTier::Silver ? "Silver" : "Regular";
}

class DefaultRewardFlow final : public IRewardFlow {
public:
    DefaultRewardFlow(std::shared_ptr<IUIController> controller, std::shared_ptr<DefaultRewardData> data)
        : controller(std::move(controller)), data(std::move(data)) {}
    Routine Run() override {
        return RewardItemsView::ShowAndWait(controller, data->transaction, data->blockOtherViews);
    }

private:
    std::shared_ptr<IUIController> controller;
    std::shared_ptr<DefaultRewardData> data;
};

class DefaultGiftRewardFlow final : public IRewardFlow {
public:
    DefaultGiftRewardFlow(std::shared_ptr<IUIController> controller, std::shared_ptr<DefaultGiftRewardData> data)
        : controller(std::move(controller)), data(std::move(data)) {}
    Routine Run() override { return GiftRewardsView::ShowAndWait(controller, data); }

private:
    std::shared_ptr<IUIController> controller;
    std::shared_ptr<DefaultGiftRewardData> data;
};

template <class Flow, class Data>
std::shared_ptr<IRewardFlow> MakeFlow(std::shared_ptr<IUIController> controller,
                                      const std::shared_ptr<IRewardData>& data) {
    auto fitting = std::dynamic_pointer_cast<Data>(data);
    if (!fitting || !fitting->transaction) Fail("this flow needs a {} with a transaction", TypeName<Data>());
    return std::make_shared<Flow>(std::move(controller), std::move(fitting));
}

}  // namespace

std::shared_ptr<IRewardFlow> DefaultRewardFlowFactory::CreateRewardFlow(std::shared_ptr<IRewardData> data) {
    return MakeFlow<DefaultRewardFlow, DefaultRewardData>(controller, data);
}
std::shared_ptr<IRewardFlow> DefaultGiftRewardFlowFactory::CreateRewardFlow(std::shared_ptr<IRewardData> data) {
    return MakeFlow<DefaultGiftRewardFlow, DefaultGiftRewardData>(controller, data);
}

// ---- The items

void RewardItemsView::Describe(Description<RewardItemsView>& type) {
    type.Extends<UIView>().Field("rewardGrid", &RewardItemsView::rewardGrid);
}

Routine RewardItemsView::ShowAndWait(std::shared_ptr<IUIController> controller,
                                     std::shared_ptr<InventoryItemTransaction> transaction, bool blockOtherViews) {
    auto& view = Resources::Clone("DefaultRewardFlowsAssets/RewardItemsView").Need<RewardItemsView>();
    view.blockOtherViews = blockOtherViews;
    view.transaction = std::move(transaction);
    view.rewardGrid->InitializeInRows(view.transaction->GetItems());
    co_yield controller->ShowAndWaitForViewInstance(&view);
}

Routine RewardItemsView::Animate() {
    if (!transaction) co_return;  // shown by itself, as a sample
    co_yield transaction->Animate([grid = rewardGrid](InventoryItem item) {
        const vec3 place = grid->GetSlotPosition(item);
        grid->RemoveSlotItem(item);
        return place;
    });
    co_yield FiberHelper::Wait(0.7f);
    Close(0);
}

// ---- The chest

void GiftRewardsView::Describe(Description<GiftRewardsView>& type) {
    type.Extends<UIView>()
        .Field("chest", &GiftRewardsView::chest)
        .Field("text", &GiftRewardsView::text)
        .Field("tapButton", &GiftRewardsView::tapButton)
        .Message("Clicked", &GiftRewardsView::Clicked);
}

Routine GiftRewardsView::ShowAndWait(std::shared_ptr<IUIController> controller,
                                     std::shared_ptr<DefaultGiftRewardData> data) {
    auto& view = Resources::Clone("DefaultRewardFlowsAssets/GiftRewardsView").Need<GiftRewardsView>();
    view.blockOtherViews = data->blockOtherViews;
    view.controller = controller;
    view.data = data;
    view.chest->SetSkinName(SkinOf(data->rewardTier));
    view.text->SetText(data->rewardText);
    view.tapButton->SetActive(false);
    co_yield controller->ShowAndWaitForViewInstance(&view);
}

void GiftRewardsView::ViewDidAppear() {
    if (!data) return;  // somebody looks at the template
    SoundDatabase::Instance().rewardChestAnticipate.Play();
    tapButton->SetActive(data->tapToOpen);
    if (!data->tapToOpen) OpenOnce();
}

void GiftRewardsView::OpenOnce() {
    if (data && !std::exchange(isOpened, true)) fiber->Start(Open());
}

Routine GiftRewardsView::Open() {
    tapButton->SetActive(false);
    chest->PlayAnimation(0, "rumble", true);
    co_yield FiberHelper::Wait(0.5f);
    SoundDatabase::Instance().rewardChestOpen.Play();
    chest->PlayAnimation(0, "open", false);
    chest->AddAnimationInQueue(0, "open cycle", true);
    co_yield FiberHelper::Wait(0.6f);
    co_yield RewardItemsView::ShowAndWait(controller, data->transaction, false);
    Close(0);
}

RewardsFactorySystem RewardsFactorySystemBuilder::Build() {
    const auto& [controller] = needed;
    return {std::make_shared<DefaultRewardFlowFactory>(controller),
            std::make_shared<DefaultGiftRewardFlowFactory>(controller)};
}
template BuilderInfo BuilderOf<RewardsFactorySystemBuilder>();
