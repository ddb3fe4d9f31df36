#include "liveops/offers/bonusdrop/BonusDropViews.h"

#include <cmath>

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "inventory/IInventoryManager.h"
#include "liveops/offers/BonusDropManager.h"
#include "platform/L.h"
#include "presentation/CameraShaker.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "ui/Dialogs.h"
#include "ui/UIViewManager.h"

// ---- The button

void BonusDropMapButton::Describe(Description<BonusDropMapButton>& type) {
    type.Extends<SideMapButton>()
        .Field("label", &BonusDropMapButton::label)
        .Message("ButtonClicked", &BonusDropMapButton::ButtonClicked);
}

bool BonusDropMapButton::VisibilityChecker(const std::any&) {
    const auto drops = ManagerRepository::Find<BonusDropManager>();
    return drops && drops->ArePresentsEnabled();
}

bool BonusDropMapButton::WantsAttention() const {
    const auto drops = ManagerRepository::Find<BonusDropManager>();
    return drops && drops->PrizeAvailable();
}

void BonusDropMapButton::Enabled() {
    const auto drops = ManagerRepository::Find<BonusDropManager>();
    if (!drops) return;
    label->SetText(drops->GetProgress());
    // The label must not hold the manager. The event frees a listener that has left only when the next one joins, and
    // until then all services would stay alive.
    inventoryChanged = ManagerRepository::Get<IInventoryManager>()->inventoryChanged.Subscribe(
        [this, &drops = *drops](const ItemChangeInfo& change) {
            if (change.Item == InventoryItem::BonusDrop) label->SetText(drops.GetProgress());
        });
}

void BonusDropMapButton::ButtonClicked() { UIViewManager::Instance().ShowView<BonusDropInfoView>(); }

// ---- The machine

void BonusDropInfoView::Prize::Describe(Description<Prize>& type) {
    type.Field("place", &Prize::place).Field("icon", &Prize::icon).Field("amount", &Prize::amount);
}
void BonusDropInfoView::Describe(Description<BonusDropInfoView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &BonusDropInfoView::dialog)
        .Field("collectLabel", &BonusDropInfoView::collectLabel)
        .Field("infoLabel", &BonusDropInfoView::infoLabel)
        .Field("prizeName", &BonusDropInfoView::prizeName)
        .Field("boosterName", &BonusDropInfoView::boosterName)
        .Field("coinAmount", &BonusDropInfoView::coinAmount)
        .Field("bar", &BonusDropInfoView::bar);
    type.Field("readyPivot", &BonusDropInfoView::readyPivot)
        .Field("notReadyPivot", &BonusDropInfoView::notReadyPivot)
        .Field("coinPrize", &BonusDropInfoView::coinPrize)
        .Field("prizePanel", &BonusDropInfoView::prizePanel)
        .Field("machine", &BonusDropInfoView::machine)
        .Field("boosterSprite", &BonusDropInfoView::boosterSprite)
        .Field("fortuneCat", &BonusDropInfoView::fortuneCat)
        .Field("objectsToHideOnTap", &BonusDropInfoView::objectsToHideOnTap)
        .Field("prizes", &BonusDropInfoView::prizes);
    type.Message("UseMachine", &BonusDropInfoView::UseMachine);
}

void BonusDropInfoView::UpdateUI() {
    const auto drops = ManagerRepository::Find<BonusDropManager>();
    if (!drops) return;
    const bool isReady = drops->PrizeAvailable();
    machine->SetActive(true);
    prizePanel->SetActive(false);
    readyPivot->SetActive(isReady);
    notReadyPivot->SetActive(!isReady);
    dialog->GetInstance<DialogFrame>()->SetHasCloseButton(!isReady);
    collectLabel->SetText(Text::Fill(L::Get("{0} collected."), {std::to_string(drops->DropsCollected())}));
    infoLabel->SetText(Text::Fill(L::Get("Collect {0} Fortune Cookies to activate the Rodadez Eza."),
                                  {std::to_string(drops->DropsRequiredForPrize())}));
    bar->SetProgress(std::clamp(drops->NormalizedPrizeProgress(), 0.0f, 1.0f));
    ShowPrizes(drops->Prizes());
}

void BonusDropInfoView::ShowPrizes(const std::vector<ItemAmount>& pool) {
    for (std::size_t i = 0; i < prizes.size(); ++i) {
        const auto item =
            i < pool.size() ? ManagerRepository::Get<IInventoryManager>()->GetMetaData(pool[i].ItemId) : nullptr;
        prizes[i].place->SetActive(item != nullptr);
        if (!item) continue;
        item->ConfigureSprite(*prizes[i].icon);
        prizes[i].amount->SetText(pool[i].Amount > 1 ? item->FormattedQuantity(pool[i].Amount) : "");
    }
}

void BonusDropInfoView::UseMachine() {
    if (!fiber->IsTerminated()) return;
    if (const auto prize = ManagerRepository::Get<BonusDropManager>()->ClaimPrize())
        fiber->Start(Open(*prize));
    else
        Close(0);
}

void BonusDropInfoView::HideOnTap() {
    for (const auto& object : objectsToHideOnTap) object->SetActive(false);
}

Routine BonusDropInfoView::Open(ItemAmount prize) {
    SoundDatabase::Instance().fortuneCatActivated.Play();
    HideOnTap();
    fortuneCat->PlayAnimation(0, "spin cycle", true);
    co_yield Spin();
    machine->SetActive(false);
    prizePanel->SetActive(true);
    ShowPrize(prize);
    co_yield CameraShaker::ShakeDecreasing(0.3f, 10, 30);
}

// Shakes the machine faster and faster while it ducks.
Routine BonusDropInfoView::Spin() {
    const vec3 place = machine->LocalPosition();
    return FiberAnimation::Animate(1, [machine = machine, place](float t) {
        machine->SetLocalPosition(place - vec3(4 * std::sin(Time::Now() * 20 * t), 0, 0));
        machine->SetLocalScale({1, 1 - 0.2f * t, 1});
    });
}

void BonusDropInfoView::ShowPrize(const ItemAmount& prize) {
    const auto booster = ManagerRepository::Get<IInventoryManager>()->GetMetaData<BoosterMetaData>(prize.ItemId);
    boosterSprite->Owner().SetActive(booster != nullptr);
    boosterName->Owner().SetActive(booster != nullptr);
    coinPrize->SetActive(!booster);
    prizeName->SetText(L::Get(booster ? "Free Booster!" : "Coins!"));
    if (booster) {
        booster->ConfigureSprite(*boosterSprite);
        boosterName->SetText(L::Get(booster->title));
    } else {
        coinAmount->SetText(L::FormatNumber(prize.Amount));
    }
}
