#pragma once

#include <functional>
#include <optional>
#include <string>

#include "map/SideMapButtons.h"
#include "ui/UILabel.h"

// A button beside the map for an event that runs for a while: it tells how long that still is.
class EventMapButton final : public SideMapButton {
public:
    static void Describe(Description<EventMapButton>& type);
    void SetTimeLeft(const std::string& text);  // an empty text hides its plate
    bool WantsAttention() const override { return wantsAttention && wantsAttention(); }

    std::function<bool()> wantsAttention;

private:
    Handle<UILabel> timeLeft;
    Handle<SceneObject> time;  // the plate
};

struct EventMapButtonSetup {
    std::string path;                                      // the path of its template, whose name identifies the button
    std::function<std::optional<std::string>()> timeLeft;  // returns nothing while the button is hidden
    std::function<Routine()> open;                         // what a tap does, once at a time
    std::function<Routine()> tellNews = {};  // runs in place of `open` if the event has begun without being shown
    // Whether a present or a result is ready for the player: the button wears a dot then.
    std::function<bool()> wantsAttention = {};
};
std::shared_ptr<ISideMapButtonControllerProvider> MakeEventMapButton(EventMapButtonSetup setup);
