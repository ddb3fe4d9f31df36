#include "inventory/LivesOverlay.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventoryManager.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
#include "ui/UISetup.h"

namespace {

// Null where a screen is shown without the game.
std::shared_ptr<ILivesManager> Lives() { return ManagerRepository::Find<ILivesManager>(); }

}  // namespace

// ---- The bar

void LifeBar::Describe(Description<LifeBar>& type) {
    type.Extends<Component>()
        .Field("lifeCounterLabel", &LifeBar::lifeCounterLabel)
        .Field("timeCounterLabel", &LifeBar::timeCounterLabel)
        .Field("unlimitedLivesImage", &LifeBar::unlimitedLivesImage)
        .Field("heartSprite", &LifeBar::heartSprite)
        .Field("livesType", &LifeBar::livesType);
}

void LifeBar::Enabled() {
    isDirty = true;
    nextUpdateTimeStamp = 0;
    if (InventoryManager::Exists()) {
        changes = InventoryManager::Instance().inventoryChanged.Subscribe([this](const ItemChangeInfo& change) {
            if (change.Item == livesType) isDirty = true;
        });
    }
    if (const auto lives = Lives()) unlimited = lives->unlimitedLivesChanged.Subscribe([this] { isDirty = true; });
    RefreshTime();  // hearts may be awaited before the first update
}

void LifeBar::SetLivesType(InventoryItem newType) {
    livesType = newType;
    isDirty = true;
    nextUpdateTimeStamp = 0;
    if (InventoryManager::Exists())
        InventoryDisplayHelper(InventoryManager::Instance()).SetSpriteForItem(*heartSprite, livesType);
}

void LifeBar::PauseRefreshing(bool isOn) {
    isPaused = isOn;
    if (!isOn) isDirty = true;
}

void LifeBar::ShowAmount(int amount) {
    if (!isPaused) return;
    unlimitedLivesImage->SetActive(false);
    lifeCounterLabel->Owner().SetActive(true);
    lifeCounterLabel->SetText(L::FormatNumber(amount));
    nextUpdateTimeStamp = 0;  // the time may go or come with the unlimited lives
}

void LifeBar::LateUpdate() {
    if (isDirty && !isPaused) {
        isDirty = false;
        nextUpdateTimeStamp = 0;
        RefreshAmount();
    }
    if (Time::Now() < nextUpdateTimeStamp) return;
    nextUpdateTimeStamp = Time::Now() + 1;
    RefreshTime();
}

void LifeBar::RefreshAmount() {
    if (InventoryManager::Exists())
        lifeCounterLabel->SetText(L::FormatNumber(InventoryManager::Instance().GetAmount(livesType)));
    const auto lives = Lives();
    const bool areUnlimited = lives && lives->HasUnlimitedLives();
    unlimitedLivesImage->SetActive(areUnlimited);
    lifeCounterLabel->Owner().SetActive(!areUnlimited);
}

bool LifeBar::AreHeartsAwaited() const {
    return isPaused && InventoryManager::Exists() &&
           lifeCounterLabel->Text() != L::FormatNumber(InventoryManager::Instance().GetAmount(livesType));
}

void LifeBar::RefreshTime() {
    const auto lives = Lives();
    const int unlimitedTime = lives ? lives->GetTimeLeftForInfiniteLives() : 0;
    const int seconds = lives ? lives->GetRegenerationTimeLeft(livesType) : 0;
    // The time is shown once the unlimited lives have landed.
    if (unlimitedTime > 0 && unlimitedLivesImage->IsActiveSelf())
        timeCounterLabel->SetText(
            fmt::format("{:02}:{:02}:{:02}", unlimitedTime / 3600, unlimitedTime / 60 % 60, unlimitedTime % 60));
    else if (seconds > 0 || !AreHeartsAwaited())  // "Full" comes with them
        timeCounterLabel->SetText(seconds < 1 ? L::Get("Full")
                                              : fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60));
}

// ---- The overlay

void LivesOverlay::Describe(Description<LivesOverlay>& type) {
    type.Extends<BarOverlay>()
        .Field("heartAnimator", &LivesOverlay::heartAnimator)
        .Field("lifeBar", &LivesOverlay::lifeBar)
        .Message("LifeButtonClicked", &LivesOverlay::LifeButtonClicked);
}

void LivesOverlay::ViewWillAppear() { SwellWith(*heartAnimator, lifeBar->Owner()); }

void LivesOverlay::ViewWillDisappear() {
    BarOverlay::ViewWillDisappear();
    lifeBar->PauseRefreshing(false);
}

void LivesOverlay::GiveLife(vec3 from, int visibleHearts, float duration, Callback allLanded) {
    lifeBar->PauseRefreshing(true);
    lifeBar->ShowAmount(std::max(InventoryManager::Instance().GetAmount(lifeBar->LivesType()) - visibleHearts, 0));
    heartAnimator->GiveCoins(from, visibleHearts, duration, lifeBar->LivesType(),
                             [this, allLanded = std::move(allLanded)] {
                                 lifeBar->PauseRefreshing(false);
                                 if (allLanded) allLanded();
                             });
}

void LivesOverlay::OffsetLivesButton(float x, float y) {
    lifeBar->Owner().SetLocalPosition(lifeBar->Owner().LocalPosition() + vec3(x, y, 0));
}
