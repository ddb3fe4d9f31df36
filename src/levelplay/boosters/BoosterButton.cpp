#include "levelplay/boosters/BoosterButton.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "inventory/BoosterMetaData.h"
#include "inventory/IInventoryManager.h"
#include "inventory/IUnlimitedItems.h"
#include "levels/LevelProxy.h"
#include "platform/L.h"

namespace {

void Show(const Handle<SceneObject>& part, bool isShown) {
    if (part) part->SetActive(isShown);
}

}  // namespace

void BoosterButton::Describe(Description<BoosterButton>& type) {
    type.Extends<AnimatedButton>()
        .Field("icons", &BoosterButton::icons)
        .Field("dimmedWhenDisabled", &BoosterButton::dimmedWhenDisabled)
        .Field("enabledPivot", &BoosterButton::enabledPivot)
        .Field("amountPivot", &BoosterButton::amountPivot)
        .Field("plusPivot", &BoosterButton::plusPivot)
        .Field("selectedPivot", &BoosterButton::selectedPivot)
        .Field("freePivot", &BoosterButton::freePivot)
        .Field("disabledPivot", &BoosterButton::disabledPivot)
        .Field("lockedPivot", &BoosterButton::lockedPivot)
        .Field("badgePivot", &BoosterButton::badgePivot)
        .Field("hotStreakPivot", &BoosterButton::hotStreakPivot)
        .Field("checkMark", &BoosterButton::checkMark)
        .Field("unlimitedCheckMark", &BoosterButton::unlimitedCheckMark)
        .Field("unlimitedPivot", &BoosterButton::unlimitedPivot)
        .Field("unlimitedTimerLabel", &BoosterButton::unlimitedTimerLabel)
        .Field("unlockLevel", &BoosterButton::unlockLevel)
        .Field("amountLabel", &BoosterButton::amountLabel);
}

void BoosterButton::Enabled() {
    AnimatedButton::Enabled();
    if (forcedAmounts) return;
    Listen();
    ReflectState();
}

void BoosterButton::Disabled() {
    inventoryChanged.End();
    AnimatedButton::Disabled();
}

void BoosterButton::Listen() {
    if (!ManagerRepository::Has<IInventoryManager>()) return;
    inventoryChanged =
        ManagerRepository::Get<IInventoryManager>()->inventoryChanged.Subscribe([this](const ItemChangeInfo& change) {
            if (change.Item == boosterId) ReflectState();
        });
}

void BoosterButton::EnableForcedAmounts() {
    inventoryChanged.End();
    forcedAmounts = true;
}
void BoosterButton::DisableForcedAmounts() {
    forcedAmounts = false;
    Listen();
    ReflectState();
}

// While the booster is free for a limited time, the button shows how much of it is left.
void BoosterButton::Update() {
    AnimatedButton::Update();
    if (!unlimited || !unlimitedTimerLabel || !ManagerRepository::Has<IUnlimitedItems>()) return;
    untilNextTick -= Time::Delta();
    if (untilNextTick > 0) return;
    untilNextTick = 1;
    const int left = ManagerRepository::Get<IUnlimitedItems>()->GetTimeLeftInSeconds(boosterId);
    unlimitedTimerLabel->SetText(L::FormatSecondsAsColumnSeparated(left, "00:00:00"));
}

void BoosterButton::ReflectState() {
    AnimatedButton::ReflectState();
    const bool isEnabled = !IsDisabled(), isLocked = Locked();
    Show(disabledPivot, !isEnabled);
    Show(lockedPivot, isLocked);
    Show(enabledPivot, isEnabled && (!lockedPivot || !isLocked));
    Show(freePivot, isEnabled && free);
    Show(badgePivot, isEnabled && !free);
    Show(hotStreakPivot, isEnabled && !free && freeFromHotStreak);
    Show(selectedPivot, isEnabled && selected);
    Show(checkMark, isEnabled && selected && !unlimited);
    Show(unlimitedCheckMark, isEnabled && selected && unlimited);
    Show(unlimitedPivot, isEnabled && unlimited);
    for (const auto& widget : dimmedWhenDisabled)
        widget->SetColor(isEnabled ? Color::white : Color{0.5f, 0.5f, 0.5f, 1});
    if (boosterId.IsEmpty() || !ManagerRepository::Has<IInventoryManager>()) return;

    const auto inventory = ManagerRepository::Get<IInventoryManager>();
    const auto metaData = inventory->GetMetaData<BoosterMetaData>(boosterId);
    if (metaData) {
        for (const auto& icon : icons) metaData->ConfigureSprite(*icon);
        if (!isEnabled && unlockLevel) {
            const LevelProxy level("Main", {metaData->unlockAtLevelIndex});
            unlockLevel->SetText(Text::Fill(L::Get("Level {0}"), {level.IsValid() ? level.DisplayName() : "?"}));
        }
    }
    if (!isEnabled) return;
    const int amount = inventory->GetAmount(boosterId);
    const bool isCounted = !selected && !unlimited && !free;
    if (!forcedAmounts) amountLabel->SetText(std::to_string(amount));
    Show(amountPivot, amount >= 1 && isCounted);
    Show(plusPivot, amount < 1 && isCounted);
}
