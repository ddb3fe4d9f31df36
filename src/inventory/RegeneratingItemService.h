#pragma once

#include <memory>
#include <string>

#include "base/Event.h"
#include "cloud/client/TimeTracking.h"
#include "inventory/InventoryItem.h"

class IInventoryManager;

// Gives one unit of an item after each interval, up to a maximum, also for the time in which the game was closed. Units
// above the maximum, which came another way, stay. While one is due there is a timer for it, and only then.
class RegeneratingItemService {
public:
    RegeneratingItemService(std::shared_ptr<ITimeTracker> timeTracker, std::shared_ptr<IInventoryManager> inventory,
                            InventoryItem item, int maxItems, int secondsForEach);

    void ChangeMaxItems(int newMaximum);
    bool IsRegenerating() const;
    // Until the next unit; 0 when there is nothing to wait for.
    int GetSecondsLeftForRegeneration() const { return GetSecondsLeft(*timeTracker, item); }
    static int GetSecondsLeft(const ITimeTracker& timeTracker, InventoryItem item);
    // The next unit comes after this time from now on. Nothing happens when none is due.
    void AdjustExistingTimeStampDuration(int seconds);

    Event<> timerDone;  // raised after units were given

private:
    int Amount() const;
    void StartOrStopTimer();
    void TimerExpired(const ITimer& timer);

    std::shared_ptr<ITimeTracker> timeTracker;
    std::shared_ptr<IInventoryManager> inventory;
    InventoryItem item;
    int maxItems, secondsForEach;
    bool isGiving = false;
    Subscription changes, expiries;
};
