#include "inventory/RegeneratingItemService.h"

#include <algorithm>

#include "inventory/IInventoryManager.h"

namespace {

std::string TimerOf(InventoryItem item) { return "RegeneratingItemService_" + item.Text(); }

}  // namespace

RegeneratingItemService::RegeneratingItemService(std::shared_ptr<ITimeTracker> givenTimeTracker,
                                                 std::shared_ptr<IInventoryManager> givenInventory, InventoryItem item,
                                                 int maxItems, int secondsForEach)
    : timeTracker(std::move(givenTimeTracker)),
      inventory(std::move(givenInventory)),
      item(item),
      maxItems(maxItems),
      secondsForEach(std::max(secondsForEach, 1)),
      changes(inventory->inventoryChanged.Subscribe([this](const ItemChangeInfo& change) {
          if (change.Item == this->item && !isGiving) StartOrStopTimer();
      })),
      expiries(timeTracker->timerExpired.Subscribe([this](const ITimer& timer) { TimerExpired(timer); })) {
    StartOrStopTimer();
}

void RegeneratingItemService::ChangeMaxItems(int newMaximum) {
    maxItems = newMaximum;
    StartOrStopTimer();
}

int RegeneratingItemService::Amount() const { return inventory->GetAmount(item); }

bool RegeneratingItemService::IsRegenerating() const { return Amount() < maxItems; }

int RegeneratingItemService::GetSecondsLeft(const ITimeTracker& timeTracker, InventoryItem item) {
    const auto timer = timeTracker.GetTimer(TimerOf(item));
    return timer ? timer->GetTimeLeftInSeconds() : 0;
}

void RegeneratingItemService::AdjustExistingTimeStampDuration(int seconds) {
    if (timeTracker->HasTimer(TimerOf(item))) timeTracker->AddTimer(TimerOf(item), seconds);
}

void RegeneratingItemService::StartOrStopTimer() {
    const auto timer = timeTracker->GetTimer(TimerOf(item));
    if (!IsRegenerating()) {
        if (timer) timeTracker->RemoveTimer(timer);
    } else if (!timer) {
        timeTracker->AddTimer(TimerOf(item), secondsForEach);
    }
}

// The timer may have ended long ago, while the game was closed. Then more units are due, and the next one sooner.
void RegeneratingItemService::TimerExpired(const ITimer& timer) {
    if (timer.GetIdentifier() != TimerOf(item)) return;
    const std::int64_t overdue = std::max(timer.GetTimePassedInSeconds() - timer.GetDuration(), 0);
    const auto due = static_cast<int>(std::min<std::int64_t>(1 + overdue / secondsForEach, maxItems - Amount()));
    isGiving = true;
    if (due > 0) inventory->Add(item, due, {});
    isGiving = false;
    if (IsRegenerating())
        timeTracker->AddTimer(TimerOf(item), secondsForEach - static_cast<int>(overdue % secondsForEach));
    timerDone.Raise();
}
