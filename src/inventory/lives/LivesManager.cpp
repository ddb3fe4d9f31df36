#include "inventory/lives/LivesManager.h"

#include <algorithm>
#include <charconv>

#include "boot/BuilderOf.h"
#include "inventory/LivesSystemBuilder.h"
#include "inventory/items/Amounts.h"
#include "runtime/LocalStorage.h"

namespace {

constexpr std::string_view unlimitedLivesTimer = "InfiniteLivesTimeStamp", changedMaximum = "LastKnownMaxLives";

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
      boot(lifeCycle.bootCompleted.Subscribe([this] { BootCompleted(); })) {}

void LivesManager::BootCompleted() {
    boot.End();
    Regenerate();
    configured = configuration->configurationUpdated.Subscribe([this] { Regenerate(); });
    changes = inventory->inventoryChanged.Subscribe([this](const ItemChangeInfo& change) { ItemChanged(change); });
    expiries = timeTracker->timerExpired.Subscribe([this](const ITimer& timer) {
        if (timer.GetIdentifier() == unlimitedLivesTimer) unlimitedLivesChanged.Raise();
    });
    ItemChanged({InventoryItem::UnlimitedLives});  // a new player may begin with unlimited lives
}

// By the present configuration. A countdown that runs goes on.
void LivesManager::Regenerate() {
    service.emplace(timeTracker, inventory, InventoryItem::Life, LifeRegenerationMaxCount(),
                    Config()->LifeRegenerationTime);
}

int LivesManager::LifeRegenerationMaxCount() const {
    const std::string text = VantrelPlayerPrefs::GetSecuredString(changedMaximum);
    int changed = 0;
    std::from_chars(text.data(), text.data() + text.size(), changed);
    return std::max(changed, DefaultMaxLives());
}

int LivesManager::GetRegenerationTimeLeft(InventoryItem kind) const {
    return RegeneratingItemService::GetSecondsLeft(*timeTracker, kind);
}

void LivesManager::ChangeMaxLives(int newCount) {
    const bool restoresDefault = newCount < DefaultMaxLives();
    if (restoresDefault)
        VantrelPlayerPrefs::DeleteKey(changedMaximum);
    else
        VantrelPlayerPrefs::SetSecuredString(changedMaximum, std::to_string(newCount));
    if (service) service->ChangeMaxItems(LifeRegenerationMaxCount());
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
    const int full = LifeRegenerationMaxCount();
    if (inventory->Lives() < full) inventory->SetAmount(InventoryItem::Life, full, std::move(cause));
    livesFilled.Raise();
}

void LivesManager::SetLoggedIn(bool newValue) {
    LocalStorageJSONObject<LivesPersistable> persistable("", "livesManagerHasConnectedFacebookPrev");
    isLoggedIn = newValue;
    if (service) service->ChangeMaxItems(LifeRegenerationMaxCount());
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
