#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/Event.h"
#include "cloud/client/TimeTracking.h"
#include "inventory/InventoryItem.h"
#include "platform/Configuration.h"

class IInventoryManager;

// Gives one unit of an item after each interval, up to a maximum, also for the time in which the game was closed. Units
// above the maximum, which came another way, stay. While one is due there is a timer for it, and only then. A new
// configuration counts at once, but a countdown that runs goes on, unless a new one ends sooner.
class RegeneratingItemService {
public:
    struct Rules {
        int maxItems = 0, secondsForEach = 0;
    };
    // `rules` reads the present configuration. The maximum can be raised for a while, which is stored under that name.
    RegeneratingItemService(std::shared_ptr<ITimeTracker> timeTracker, std::shared_ptr<IInventoryManager> inventory,
                            std::shared_ptr<IConfigurationManager> configuration, InventoryItem item,
                            std::string_view raisedMaximum, std::function<Rules()> rules);

    void Start();   // once the game has booted
    void Update();  // after the rules have changed otherwise than by a new configuration
    int MaxItems() const;
    void RaiseMaximum(int newMaximum);  // 0 takes that back
    void Fill(std::optional<std::string> cause);

    bool IsRegenerating() const;
    // Until the next unit; 0 when there is nothing to wait for.
    int GetSecondsLeftForRegeneration() const { return GetSecondsLeft(*timeTracker, item); }
    static int GetSecondsLeft(const ITimeTracker& timeTracker, InventoryItem item);
    // The next unit comes after this time from now on. Nothing happens when none is due.
    void AdjustExistingTimeStampDuration(int seconds);

    Event<> timerDone;  // raised after units were given

private:
    int Amount() const;
    int SecondsForEach() const;
    void TimerExpired(const ITimer& timer);

    std::shared_ptr<ITimeTracker> timeTracker;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IConfigurationManager> configuration;
    InventoryItem item;
    std::string_view raisedMaximum;
    std::function<Rules()> rules;
    bool isGiving = false;
    Subscription changes, expiries, configured;
};
