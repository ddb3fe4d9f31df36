// What modules want to show when the player comes to the map: gifts, news, reminders. None of them shows it by itself.
// They register with the one manager, which asks them, and lets them have their turn.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ConfigProvider.h"
#include "runtime/Routine.h"

// What one module wants to show this time.
class MapPopupFlow {
public:
    void AddPopup(Routine popup) { popups.push_back(std::move(popup)); }
    // Of something that he has paid for: it is told as soon as there is room for it, whatever the configuration says.
    void AddOwned(Routine popup) {
        AddPopup(std::move(popup));
        isOwned = true;
    }
    // To something that can do without it. `begin` lets it begin unseen, and tells whether its button has news now.
    void AddInvitation(
        Routine popup, std::function<bool()> begin = [] { return false; }) {
        AddPopup(std::move(popup));
        beginUnseen = std::move(begin);
    }
    void AddSilentAction(Callback action) { silentActions.push_back(std::move(action)); }

    std::vector<Routine> popups;
    std::vector<Callback> silentActions;  // run before the popups, and show nothing
    std::function<bool()> beginUnseen;    // of an invitation
    bool isOwned = false;
};

class IMapPopup {
public:
    virtual ~IMapPopup() = default;
    virtual std::string_view Name() const = 0;  // by which the configuration knows it
    virtual std::string_view OtherName() const { return Name(); }  // by which it may know it, too
    // With the dot that was just unlocked, or -1. Adds what it wants to show now, or nothing.
    virtual void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) = 0;
};

// When a popup has its turn, and what it holds up once it has shown something.
struct PopupConfig {
    enum class Location : int { SessionStart = 0, PreProgress = 1, PostProgress = 2, Custom = 3 };
    enum class Type : int { Normal = 0, BlockStartView = 1, BlockOtherPopups = 2, BlockFlow = 3 };
    struct Data {
        std::string PopupClassName;
        bool Enabled = false;
        bool IsUrgent = false;  // is never left out
        bool CanWait = false;   // an urgent one that comes next time instead, and loses nothing, if there are too many
        // Of an invitation: the button beside the map that tells of it when it doesn't open. Without one it always
        // opens.
        std::string WaitsAt;
        int Priority = 0;  // the highest first
        Location PopupLocation = Location::SessionStart;
        Type PopupType = Type::Normal;

        static void Describe(auto& type) {
            type.Json("popupClassName", &Data::PopupClassName)
                .Json("enabled", &Data::Enabled)
                .Json("isUrgent", &Data::IsUrgent)
                .Json("canWait", &Data::CanWait)
                .Json("waitsAt", &Data::WaitsAt);
            type.Json("priority", &Data::Priority)
                .Json("location", &Data::PopupLocation)
                .Json("type", &Data::PopupType);
        }
    };
    int MaxPopupSequence = 0;  // at one visit to the map; the urgent ones that can't wait always come
    int HoursBetweenInvitations = 0;
    std::vector<Data> PopupConfigDatas;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"PopupConfig"})
            .Json("maxPopupSequence", &PopupConfig::MaxPopupSequence)
            .Json("hoursBetweenInvitations", &PopupConfig::HoursBetweenInvitations)
            .Json("popupConfigDatas", &PopupConfig::PopupConfigDatas);
    }
};

struct PopupResult {
    int numPopupsShowed = 0;
    bool startViewBlocked = false, popupsBlocked = false, flowBroken = false;
    bool ShouldShowLevelStartView() const { return !startViewBlocked && !popupsBlocked && !flowBroken; }
};

class IMapPopupManager {
public:
    virtual ~IMapPopupManager() = default;
    virtual void RegisterPopupObject(std::shared_ptr<IMapPopup> popup) = 0;  // once each

    // Lets all have their turn: those of a new session, those before the player's face moves on, the move itself when a
    // level was unlocked, and those after it. When the view before a level comes next, only the urgent ones. A run
    // waits for the one before it. `result` counts on from what he has seen at this visit.
    virtual Routine Run(std::function<Routine()> animateProgress, bool willShowLevelStartView, int levelUnlockedIndex,
                        EnumeratorResult<PopupResult> result) = 0;
    virtual bool IsPopupFlowRunning() const = 0;
};
