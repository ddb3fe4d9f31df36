// What modules want to show when the player comes to the map: gifts, news, reminders. None of them shows it by itself.
// They register with the one manager, which asks them, and lets them have their turn.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "runtime/Routine.h"

// What one module wants to show this time.
class MapPopupFlow {
public:
    void AddPopup(Routine popup) { popups.push_back(std::move(popup)); }
    void AddSilentAction(Callback action) { silentActions.push_back(std::move(action)); }

    std::vector<Routine> popups;
    std::vector<Callback> silentActions;  // run before the popups, and show nothing
};

class IMapPopup {
public:
    virtual ~IMapPopup() = default;
    virtual std::string_view Name() const = 0;  // by which the configuration knows it
    // With the dot that was just unlocked, or -1. Adds what it wants to show now, or nothing.
    virtual void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) = 0;
};

class IMapPopupManager {
public:
    virtual ~IMapPopupManager() = default;
    virtual void RegisterPopupObject(std::shared_ptr<IMapPopup> popup) = 0;  // once each
};
