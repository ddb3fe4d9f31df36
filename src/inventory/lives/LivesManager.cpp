#include "inventory/lives/LivesManager.h"

#include <algorithm>

#include "boot/BuilderOf.h"
#include "inventory/LivesSystemBuilder.h"
#include "inventory/items/Amounts.h"
#include "runtime/LocalStorage.h"

namespace {

constexpr std::string_view unlimitedLivesTimer = "InfiniteLivesTimeStamp";

struct LivesPersistable {
    bool HasConnectedPreviously = false;
    static void Describe(auto& type) { type.Json("hcp", &LivesPersistable::HasConnectedPreviously); }
};

}  // namespace

LivesManager::LivesManager(IApplicationLifeCycleEvents& lifeCycle, std::shared_ptr<IInventoryManager> inventory,
                           std::shared_ptr<ITimeTracker> timeTracker,
                           std::shared_ptr<IConfigurationManager> configuration)
    : inventory(std::move(inventory)),
      timeTracker(std::move(timeTracker)),
      configuration(std::move(configuration)),
      regeneration(
          this->timeTracker, this->inventory, this->configuration, InventoryItem::Life, "LastKnownMaxLives",
          [this] { return RegeneratingItemService::Rules{DefaultMaxLives(), Config()->LifeRegenerationTime}; }),
      boot(lifeCycle.bootCompleted.Subscribe([this] { BootCompleted(); })) {}

void LivesManager::BootCompleted() {
    boot.End();
    regeneration.Start();
    changes = inventory->inventoryChanged.Subscribe([this](const ItemChangeInfo& change) { ItemChanged(change); });
    expiries = timeTracker->timerExpired.Subscribe([this](const ITimer& timer) {
        if (timer.GetIdentifier() == unlimitedLivesTimer) unlimitedLivesChanged.Raise();
    });
    ItemChanged({InventoryItem::UnlimitedLives});  // a new player may begin with unlimited lives
}

int LivesManager::GetRegenerationTimeLeft(InventoryItem kind) const {
    return RegeneratingItemService::GetSecondsLeft(*timeTracker, kind);
}

void LivesManager::ChangeMaxLives(int newCount) {
    const bool restoresDefault = newCount < DefaultMaxLives();
    regeneration.RaiseMaximum(restoresDefault ? 0 : newCount);
    if (!restoresDefault) FillAllLives({});
    maxLivesChanged.Raise({LifeRegenerationMaxCount(), restoresDefault});
}

int LivesManager::GetTimeLeftForInfiniteLives() const {
    const auto timer = timeTracker->GetTimer(unlimitedLivesTimer);
    return timer ? std::max(timer->GetTimeLeftInSeconds(), 0) : 0;
}

void LivesManager::UseLifeIfNotUnlimited(const std::string& cause) {
    if (!HasUnlimitedLives()) inventory->Consume(InventoryItem::Life, 1, cause);
}

void LivesManager::FillAllLives(std::optional<std::string> cause) {
    regeneration.Fill(cause);
    livesFilled.Raise(cause);
}

void LivesManager::SetLoggedIn(bool newValue) {
    LocalStorageJSONObject<LivesPersistable> persistable("", "livesManagerHasConnectedFacebookPrev");
    isLoggedIn = newValue;
    regeneration.Update();
    if (!isLoggedIn || persistable.Load().HasConnectedPreviously) return;
    FillAllLives({});
    persistable.Save({.HasConnectedPreviously = true});
    filledUpByLoggingIn.Raise(Config()->LoggedInMaxlives);
}

// Unlimited lives are given like items, as an amount of seconds, which becomes time and is taken away again.
void LivesManager::ItemChanged(const ItemChangeInfo& change) {
    if (change.Item != InventoryItem::UnlimitedLives) return;
    const int seconds = inventory->GetAmount(InventoryItem::UnlimitedLives);
    if (seconds == 0) return;
    FillAllLives("unlimited lives");
    timeTracker->AddTimer(std::string(unlimitedLivesTimer), AddAmounts(GetTimeLeftForInfiniteLives(), seconds));
    unlimitedLivesChanged.Raise();
    inventory->Consume(InventoryItem::UnlimitedLives, seconds, change.ProductOrCause);
}

LivesSystem LivesSystemBuilder::Build() {
    const auto& [lifeCycle, inventory, timeTracker, configuration] = needed;
    return {std::make_shared<LivesManager>(*lifeCycle, inventory, timeTracker, configuration)};
}
template BuilderInfo BuilderOf<LivesSystemBuilder>();
