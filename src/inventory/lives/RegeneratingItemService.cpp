#include "inventory/RegeneratingItemService.h"

#include <algorithm>

#include "inventory/items/Amounts.h"

RegeneratingItemService::RegeneratingItemService(std::shared_ptr<ITimeTracker> givenTimeTracker,
                                                 std::shared_ptr<IInventoryManager> givenInventory, InventoryItem item,
                                                 int maxItems, int secondsForEach)
    : timeTracker(std::move(givenTimeTracker)),
      inventory(std::move(givenInventory)),
      item(item),
      timerId("RegeneratingItemService_" + item.Text()),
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

int RegeneratingItemService::GetSecondsLeftForRegeneration() const {
    const auto timer = timeTracker->GetTimer(timerId);
    return timer ? timer->GetTimeLeftInSeconds() : 0;
}

void RegeneratingItemService::AdjustExistingTimeStampDuration(int seconds) {
    if (timeTracker->HasTimer(timerId)) timeTracker->AddTimer(timerId, seconds);
}

void RegeneratingItemService::StartOrStopTimer() {
    const auto timer = timeTracker->GetTimer(timerId);
    if (!IsRegenerating()) {
        if (timer) timeTracker->RemoveTimer(timer);
    } else if (!timer) {
        timeTracker->AddTimer(timerId, secondsForEach);
    }
}

// The timer may have ended long ago, while the game was closed. Then more units are due, and the next one sooner.
void RegeneratingItemService::TimerExpired(const ITimer& timer) {
    if (timer.GetIdentifier() != timerId) return;
    const std::int64_t overdue = std::max(timer.GetTimePassedInSeconds() - timer.GetDuration(), 0);
    const auto due = static_cast<int>(std::min<std::int64_t>(1 + overdue / secondsForEach, maxItems - Amount()));
    isGiving = true;
    if (due > 0) inventory->Add(item, due, {});
    isGiving = false;
    if (IsRegenerating()) timeTracker->AddTimer(timerId, secondsForEach - static_cast<int>(overdue % secondsForEach));
    timerDone.Raise();
}
