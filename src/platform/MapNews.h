// How the player hears of what has come up on the map: by a window that opens by itself, or by the button beside the
// map, which wears a dot until it is tapped.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "platform/Configuration.h"
#include "runtime/Stored.h"

class MapNews {
public:
    explicit MapNews(std::shared_ptr<IConfigurationManager> configuration) : configuration(std::move(configuration)) {}

    // ---- Windows. Invitations that the player could do without share one pause: `hoursBetweenInvitations` of
    // PopupConfig.
    bool MayInvite() const { return HavePassed(1); }
    bool MayAdvertise() const { return HavePassed(2); }  // for what is always for sale
    // New events don't wait for a window that has only shown presents: it comes on most evenings.
    bool MayInviteToEvents() const { return MayInvite() || invitations->lastOpened == invitations->lastPresents; }
    std::int64_t LastInvitation() const { return invitations->lastOpened; }  // seconds since 1970
    void SetLastInvitation(std::int64_t time);
    void Invites();  // starts the pause now
    // Whether a window may open now. If so, the pause begins anew; otherwise the button gets a mark.
    bool TryInvite(const std::string& button) { return TryOpen(button, MayInvite()); }
    bool TryInviteToEvent(const std::string& button) { return TryOpen(button, MayInviteToEvents()); }
    void ShowsPresents();  // the window that opens now
    // The popups tell whether the player has had a window since he came to the map. No sale follows one.
    bool hasSeenWindow = false;

    // ---- Buttons
    bool Has(const std::string& button) const { return stored->buttons.contains(button); }
    void Add(const std::string& button) {
        stored->buttons[button] = false;
        stored.Save();
    }
    void WereSeen(const std::string& button) {
        if (stored->buttons.erase(button) > 0) stored.Save();
    }
    bool PointOut(const std::string& button) {  // true only the first time
        const auto found = stored->buttons.find(button);
        if (found == stored->buttons.end() || found->second) return false;
        found->second = true;
        stored.Save();
        return true;
    }

private:
    struct Invitations {
        std::int64_t lastOpened = 0, lastPresents = 0;
        static void Describe(auto& type) {
            type.Json("lastOpened", &Invitations::lastOpened).Json("lastPresents", &Invitations::lastPresents);
        }
    };
    struct State {
        std::map<std::string, bool> buttons;  // true for those that have been pointed out
        static void Describe(auto& type) { type.Json("buttons", &State::buttons); }
    };
    bool HavePassed(int pauses) const;
    bool TryOpen(const std::string& button, bool mayOpen);

    std::shared_ptr<IConfigurationManager> configuration;
    Stored<Invitations> invitations{"", "MapInvitations"};
    Stored<State> stored{"", "MapNews"};
};
