#include "inventory/RegeneratingItemService.h"

#include <algorithm>
#include <charconv>

#include "inventory/IInventoryManager.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

std::string TimerOf(InventoryItem item) { return "RegeneratingItemService_" + item.Text(); }

}  // namespace

RegeneratingItemService::RegeneratingItemService(std::shared_ptr<ITimeTracker> timeTracker,
                                                 std::shared_ptr<IInventoryManager> inventory,
                                                 std::shared_ptr<IConfigurationManager> configuration,
                                                 InventoryItem item, std::string_view raisedMaximum,
                                                 std::function<Rules()> rules)
    : timeTracker(std::move(timeTracker)),
      inventory(std::move(inventory)),
      configuration(std::move(configuration)),
      item(item),
      raisedMaximum(raisedMaximum),
      rules(std::move(rules)) {}

void RegeneratingItemService::Start() {
    changes = inventory->inventoryChanged.Subscribe([this](const ItemChangeInfo& change) {
        if (change.Item == item && !isGiving) Update();
    });
    expiries = timeTracker->timerExpired.Subscribe([this](const ITimer& timer) { TimerExpired(timer); });
    configured = configuration->configurationUpdated.Subscribe([this] { Update(); });
    Update();
}

void RegeneratingItemService::Update() {
    if (!changes.IsActive()) return;  // not started yet
    const auto timer = timeTracker->GetTimer(TimerOf(item));
    if (!IsRegenerating()) {
        if (timer) timeTracker->RemoveTimer(timer);
    } else if (!timer || timer->GetTimeLeftInSeconds() > SecondsForEach()) {
        timeTracker->AddTimer(TimerOf(item), SecondsForEach());
    }
}

int RegeneratingItemService::MaxItems() const {
    const std::string text = VantrelPlayerPrefs::GetSecuredString(raisedMaximum);
    int raised = 0;
    std::from_chars(text.data(), text.data() + text.size(), raised);
    return std::max({raised, rules().maxItems, 1});  // without any, nobody could play or buy one
}

void RegeneratingItemService::RaiseMaximum(int newMaximum) {
    if (newMaximum > 0)
        VantrelPlayerPrefs::SetSecuredString(raisedMaximum, std::to_string(newMaximum));
    else
        VantrelPlayerPrefs::DeleteKey(raisedMaximum);
    Update();
}

void RegeneratingItemService::Fill(std::optional<std::string> cause) {
    if (IsRegenerating()) inventory->SetAmount(item, MaxItems(), std::move(cause));
}

int RegeneratingItemService::SecondsForEach() const { return std::max(rules().secondsForEach, 1); }

int RegeneratingItemService::Amount() const { return inventory->GetAmount(item); }

bool RegeneratingItemService::IsRegenerating() const { return Amount() < MaxItems(); }

int RegeneratingItemService::GetSecondsLeft(const ITimeTracker& timeTracker, InventoryItem item) {
    const auto timer = timeTracker.GetTimer(TimerOf(item));
    return timer ? timer->GetTimeLeftInSeconds() : 0;
}

void RegeneratingItemService::AdjustExistingTimeStampDuration(int seconds) {
    if (timeTracker->HasTimer(TimerOf(item))) timeTracker->AddTimer(TimerOf(item), seconds);
}

// The timer may have ended long ago, while the game was closed. Then more units are due, and the next one sooner.
void RegeneratingItemService::TimerExpired(const ITimer& timer) {
    if (timer.GetIdentifier() != TimerOf(item)) return;
    const int secondsForEach = SecondsForEach();
    const std::int64_t overdue = std::max(timer.GetTimePassedInSeconds() - timer.GetDuration(), 0);
    const auto due = static_cast<int>(std::min<std::int64_t>(1 + overdue / secondsForEach, MaxItems() - Amount()));
    isGiving = true;
    if (due > 0) inventory->Add(item, due, {});
    isGiving = false;
    if (IsRegenerating())
        timeTracker->AddTimer(TimerOf(item), secondsForEach - static_cast<int>(overdue % secondsForEach));
    timerDone.Raise();
}
