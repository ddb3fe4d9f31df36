#include "levelplay/boosters/BoosterBar.h"

#include "base/Text.h"
#include "boot/GameEventManager.h"
#include "boot/ManagerRepository.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/screen/GameView.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

namespace {

void Emit(int event, InventoryItem booster) {
    if (ManagerRepository::Has<IGameEventManager>())
        ManagerRepository::Get<IGameEventManager>()->Emit(event, booster, 1);
}

std::shared_ptr<BoosterMetaData> MetaDataOf(InventoryItem booster) {
    return ManagerRepository::Get<IInventoryManager>()->GetMetaData<BoosterMetaData>(booster);
}

}  // namespace

void BoosterBar::Describe(Description<BoosterBar>& type) {
    type.Extends<LevelComponent>()
        .Field("plank", &BoosterBar::plank)
        .Field("isCentred", &BoosterBar::isCentred)
        .Field("layoutArea", &BoosterBar::layoutArea)
        .Field("buttonPrefab", &BoosterBar::buttonPrefab)
        .Message("ButtonClicked", &BoosterBar::ButtonClicked);
}

// ---- The buttons

void BoosterBar::Initialize(const std::vector<InventoryItem>& boosters) {
    for (const auto& button : buttons) {
        if (button) button->Owner().Destroy();
    }
    buttons.clear();
    disabledButtons.clear();
    for (const InventoryItem& booster : boosters) {
        SceneObject& object = SceneObject::Clone(*buttonPrefab, &layoutArea->Owner());
        object.SetLayerOfTree(Owner().Layer());
        BoosterButton& button = object.Need<BoosterButton>();
        button.SetReceiver({&Owner(), "ButtonClicked"});
        button.Button().payload = booster.Text();
        button.SetBoosterId(booster);
        buttons.emplace_back(&button);
    }
    plank->Owner().SetActive(!buttons.empty());
    const float width = 100 * static_cast<float>(buttons.size()) + 50;
    plank->SetLocalPosition({isCentred ? 0 : width / 2, plank->LocalPosition().y});
    plank->SetSizeAndDoLayout({width, plank->Size().y});
    layoutArea->Layout();
}

BoosterButton* BoosterBar::FindButton(InventoryItem booster) const {
    for (const auto& button : buttons) {
        if (button && button->BoosterId() == booster) return button.Get();
    }
    return nullptr;
}

void BoosterBar::DisableAllButtons() { DisableAllButtons(InventoryItem::None); }

void BoosterBar::DisableAllButtons(InventoryItem exceptThis) {
    for (const auto& button : buttons) {
        const bool isTaught = !exceptThis.IsEmpty() && button->BoosterId() == exceptThis;
        button->SetDisabled(!isTaught);
        button->SetFree(isTaught);
    }
}

void BoosterBar::EnableAllButtons() {
    for (const auto& button : buttons) {
        button->SetDisabled(disabledButtons.contains(button->BoosterId().Text()));
        button->SetFree(false);
    }
}

void BoosterBar::DisableButtonWithBoosterId(InventoryItem booster) {
    BoosterButton* button = FindButton(booster);
    if (!button) return;
    disabledButtons.insert(booster.Text());
    button->SetDisabled(true);
}

// ---- Using one

void BoosterBar::ButtonClicked(UIEvent& event) {
    BoosterButton* button = event.sender ? event.sender->Get<BoosterButton>() : nullptr;
    if (!button || button->IsDisabled() || !ButtonsEnabled || !ButtonsEnabled() || !useFiber.IsTerminated()) return;
    const InventoryItem booster = button->BoosterId();
    const auto metaData = MetaDataOf(booster);
    // Only one special ball fits into the cannon, so another one can't be used now.
    if (session && !session->SpecialPieceToShoot.IsEmpty() && metaData && metaData->isThrownAsBall) return;
    const Callback activate = [this, booster] { BoosterActivated.Raise(booster); };
    if (button->Free()) {
        useFiber.Start(UseBoosterFlow(booster, false, [activate, handle = Handle<BoosterButton>(button)] {
            if (handle) handle->SetFree(false);
            activate();
        }));
    } else if (ManagerRepository::Get<IInventoryManager>()->GetAmount(booster) > 0) {
        useFiber.Start(UseBoosterFlow(booster, true, activate));
    } else if (const GameView* screen = UIViewManager::Instance().FindView<GameView>()) {
        useFiber.Start(BuyBooster(booster, screen->SharedSession(), activate));
    }
}

Routine BoosterBar::UseBoosterFlow(InventoryItem booster, bool askForConfirmation, Callback onUsed) {
    Emit(GameEventType::BoosterSelected, booster);
    if (askForConfirmation) {
        const auto question = UIViewManager::Instance().ShowView<BoosterConfirmUseView>(booster);
        co_yield question.WaitForClose();
        if (question.ClosingNumber() != 0) co_return;
        ManagerRepository::Get<IInventoryManager>()->Consume(booster, 1, INVENTORY_CONTEXT);
    }
    Emit(GameEventType::BoosterUsed, booster);
    if (onUsed) onUsed();
}

Routine BoosterBar::BuyBooster(InventoryItem booster, std::shared_ptr<LevelSession> session, Callback onUsed) {
    const auto metaData = MetaDataOf(booster);
    if (!metaData || !session || !session->Services().buyItem) co_return;
    const EnumeratorResult<bool> wasBought;
    co_yield session->Services().buyItem(metaData->inGameShopItem, wasBought);
    if (!wasBought.value) co_return;
    ManagerRepository::Get<IInventoryManager>()->Consume(booster, 1, INVENTORY_CONTEXT);
    co_yield UseBoosterFlow(booster, false, onUsed);
}

// ---- Where rewards land

void BoosterBar::Initialize() { Initialize(ManagerRepository::Get<IBoostersForSaga>()->GetUnlockedBoosters()); }

SceneObject* BoosterBar::TryGetTransformTarget(InventoryItem item) {
    const BoosterButton* button = FindButton(item);
    return button ? &button->Owner() : nullptr;
}
UILabel* BoosterBar::TryGetAmountLabel(InventoryItem item) {
    const BoosterButton* button = FindButton(item);
    return button ? &button->AmountLabel() : nullptr;
}
void BoosterBar::DisableInventoryListeners() {
    for (const auto& button : buttons) button->EnableForcedAmounts();
}
void BoosterBar::ReEnableInventoryListeners() {
    for (const auto& button : buttons) button->DisableForcedAmounts();
}

// ---- Its questions

void BoosterConfirmUseView::Describe(Description<BoosterConfirmUseView>& type) {
    type.Extends<UIView>()
        .Field("text", &BoosterConfirmUseView::text)
        .Field("icon", &BoosterConfirmUseView::icon)
        .Message("Confirmed", &UIView::CloseWith<0>)
        .Message("Dismissed", &UIView::CloseWith<1>);
}

void BoosterConfirmUseView::ViewLoad(const ViewParameters&) {
    const auto* booster = Parameter<InventoryItem>(0);
    const auto metaData = booster ? MetaDataOf(*booster) : nullptr;
    if (!metaData) return;
    text->SetText(Text::Fill(L::Get("Activate {0}"), {L::Get(metaData->title)}));
    if (icon) metaData->ConfigureSprite(*icon);
}

void BoosterLockedView::Describe(Description<BoosterLockedView>& type) {
    type.Extends<UIView>()
        .Field("boosterIcon", &BoosterLockedView::boosterIcon)
        .Message("Dismiss", &UIView::CloseWith<0>);
}
void BoosterLockedView::ViewLoad(const ViewParameters&) {
    if (const auto* sprite = Parameter<std::string>(0)) boosterIcon->SetSpriteName(*sprite);
}
