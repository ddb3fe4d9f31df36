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
    // Adds news of something that the player has paid for. It is shown as soon as there is room for it, whatever the
    // configuration says.
    void AddOwned(Routine popup) {
        AddPopup(std::move(popup));
        isOwned = true;
    }
    // Adds the window of something that begins with it, and that the player doesn't know yet. It opens at once, also on
    // his way to a level, and the level follows.
    void AddIntroduction(Routine popup) {
        AddPopup(std::move(popup));
        isIntroduction = true;
    }
    // Adds an invitation to something that the player could do without. If its window doesn't open, `begin` lets it
    // start unseen, and returns whether its button has news now.
    void AddInvitation(Routine popup, std::function<bool()> begin = BeginNothing) {
        AddPopup(std::move(popup));
        beginUnseen = std::move(begin);
    }
    // Adds an invitation to buy what the player has seen before. It comes after all others. Who adds it lets some days
    // pass in between, which are the turns of a season and of others that are asked after the popups.
    void AddAdvert(Routine popup, std::function<bool()> begin = BeginNothing) {
        AddInvitation(std::move(popup), std::move(begin));
        isAdvert = true;
    }
    void AddSilentAction(Callback action) { silentActions.push_back(std::move(action)); }

    static bool BeginNothing() { return false; }

    std::vector<Routine> popups;
    std::vector<Callback> silentActions;  // run before the popups, and show nothing
    std::function<bool()> beginUnseen;    // set for invitations only
    bool isOwned = false, isIntroduction = false, isAdvert = false;
};

class IMapPopup {
public:
    virtual ~IMapPopup() = default;
    virtual std::string_view Name() const = 0;                     // by which the configuration knows it
    virtual std::string_view OtherName() const { return Name(); }  // by which it may know it, too
    // Adds what the popup wants to show now, or nothing. `unlockedLevelIndex` is the dot that was just unlocked, or -1.
    virtual void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) = 0;
};

// When a popup has its turn, and what it holds up once it has shown something.
struct PopupConfig {
    enum class Location : int { SessionStart = 0, PreProgress = 1, PostProgress = 2, Custom = 3 };
    enum class Type : int { Normal = 0, BlockStartView = 1, BlockOtherPopups = 2, BlockFlow = 3 };
    struct Data {
        std::string PopupClassName;
        bool Enabled = false;
        bool IsUrgent = false;  // always has its turn
        // It may be shown next time if there are too many, because nothing is lost by that.
        bool CanWait = false;
        // For an invitation: the button beside the map that gets a mark when the window doesn't open. Without such a
        // button the window always opens.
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
    // The most popups at one visit to the map. Those that can't wait come all the same, but for ones at the start of a
    // session that aren't urgent.
    int MaxPopupSequence = 0;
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

    // Runs all popups in order: those at the start of a session, those before the player's face moves, the move itself
    // if a level was unlocked, and those after it. If the view before a level comes next, only urgent ones have their
    // turn. A run waits until the one before it has ended.
    virtual Routine Run(std::function<Routine()> animateProgress, bool willShowLevelStartView, int levelUnlockedIndex,
                        EnumeratorResult<PopupResult> result) = 0;
    virtual bool IsPopupFlowRunning() const = 0;
};
