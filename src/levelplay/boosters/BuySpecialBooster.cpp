#include "levelplay/boosters/BuySpecialBooster.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/boosters/BoosterBar.h"
#include "levelplay/screen/GameView.h"
#include "runtime/FiberAnimation.h"
#include "runtime/Random.h"

void BuySpecialBooster::Describe(Description<BuySpecialBooster>& type) {
    type.Extends<LevelComponent>()
        .Field("enabledLocation", &BuySpecialBooster::enabledLocation)
        .Field("disabledLocation", &BuySpecialBooster::disabledLocation)
        .Field("animatedPivot", &BuySpecialBooster::animatedPivot)
        .Field("plusBadge", &BuySpecialBooster::plusBadge)
        .Field("amountBadge", &BuySpecialBooster::amountBadge)
        .Field("animateCurve", &BuySpecialBooster::animateCurve)
        .Field("amountLabel", &BuySpecialBooster::amountLabel)
        .Field("spriteIcon", &BuySpecialBooster::spriteIcon)
        .Message("BuyClicked", &BuySpecialBooster::BuyClicked);
}

void BuySpecialBooster::LevelBegins() {
    boosterType = InventoryItem::None;
    inGameBoosters.clear();
    animatedPivot->SetActive(false);
    animatedPivot->SetLocalPosition(disabledLocation->LocalPosition());
    const auto follow = [this](Event<>& goesOn, Event<>& goesOff, InventoryItem booster) {
        On(goesOff, [this, booster] {
            inGameBoosters.push_back(booster);
            UpdateState();
        });
        On(goesOn, [this, booster] {
            const auto found = std::ranges::find(inGameBoosters, booster);
            if (found != inGameBoosters.end()) inGameBoosters.erase(found);
            UpdateState();
        });
    };
    follow(session->ShieldActivated, session->ShieldDeactivated, InventoryItem::BoosterShield);
    GameCannon& cannon = *session->Cannon();
    follow(cannon.SuperAimActivated, cannon.SuperAimDeactivated, InventoryItem::BoosterSuperAim);
    GameBallQueue& queue = session->BallQueue();
    follow(queue.TripleQueueActivated, queue.TripleQueueDeactivated, InventoryItem::BoosterSuperQueue);
    On(queue.BallsLeftChanged, [this] { UpdateState(); });
    On(session->StateChanged, [this](LevelSession&) { UpdateState(); });
    if (ManagerRepository::Has<IInventoryManager>()) {
        On(ManagerRepository::Get<IInventoryManager>()->inventoryChanged, [this](const ItemChangeInfo& change) {
            if (change.Item == boosterType) UpdateBadges();
        });
    }
    UpdateState();
}

// More balls aren't offered in the first levels: they are short, and new players don't know the offer.
void BuySpecialBooster::UpdateState() {
    if (session->SessionState() != LevelSessionState::Playing) return;
    const LevelServices& services = session->Services();
    if (session->BallQueue().BallsLeft() > 9)
        SetBoosterType(inGameBoosters.empty() ? InventoryItem::None : PickRandom(inGameBoosters));
    else
        SetBoosterType(!session->IsTutorial() && services.isBoosterUnlocked &&
                               services.isBoosterUnlocked(InventoryItem::BoosterExtraMoves, session->Level())
                           ? InventoryItem::BoosterExtraMoves
                           : InventoryItem::None);
}

void BuySpecialBooster::SetBoosterType(InventoryItem booster) {
    if (booster == boosterType) return;
    boosterType = booster;
    UpdateBadges();
    animationFiber.Start(ChangeIcon());
}

void BuySpecialBooster::UpdateBadges() {
    if (boosterType.IsEmpty() || !ManagerRepository::Has<IInventoryManager>()) return;
    const int amount = ManagerRepository::Get<IInventoryManager>()->GetAmount(boosterType);
    amountLabel->SetText(std::to_string(amount));
    plusBadge->SetActive(amount < 1);
    amountBadge->SetActive(amount > 0);
}

Routine BuySpecialBooster::ChangeIcon() {
    if (animatedPivot->IsActiveSelf())
        co_yield FiberAnimation::MoveLocalTransform(animatedPivot, animatedPivot->LocalPosition(),
                                                    disabledLocation->LocalPosition(), animateCurve, 0);
    animatedPivot->SetActive(false);
    if (boosterType.IsEmpty() || !ManagerRepository::Has<IInventoryManager>()) co_return;
    if (const auto metaData = ManagerRepository::Get<IInventoryManager>()->GetMetaData(boosterType))
        metaData->ConfigureSprite(*spriteIcon);
    animatedPivot->SetActive(true);
    co_yield FiberAnimation::MoveLocalTransform(animatedPivot, animatedPivot->LocalPosition(),
                                                enabledLocation->LocalPosition(), animateCurve, 0);
}

void BuySpecialBooster::BuyClicked() {
    if (boosterType.IsEmpty() || !useFiber.IsTerminated() || !ButtonsEnabled || !ButtonsEnabled()) return;
    const InventoryItem booster = boosterType;
    const Callback activate = [this, booster] { BoosterActivated.Raise(booster); };
    const auto inventory = ManagerRepository::Get<IInventoryManager>();
    if (inventory->GetAmount(booster) < 1) {
        if (const GameView* screen = Owner().GetAbove<GameView>())
            useFiber.Start(BoosterBar::BuyBooster(booster, screen->SharedSession(), activate));
        return;
    }
    inventory->Consume(booster, 1, "GameView");
    useFiber.Start(BoosterBar::UseBoosterFlow(booster, false, activate));
}
