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
    void SetTimeLeft(const std::string& text);  // without one its plate isn't there

private:
    Handle<UILabel> timeLeft;
    Handle<SceneObject> time;  // the plate
};

struct EventMapButtonSetup {
    std::string path;                                      // its template: the button is known by this object's name
    std::function<std::optional<std::string>()> timeLeft;  // nothing while the button isn't there
    std::function<Routine()> open;                         // what a tap does, once at a time
    std::function<Routine()> tellNews = {};                // instead, where it has begun unseen
};
std::shared_ptr<ISideMapButtonControllerProvider> MakeEventMapButton(EventMapButtonSetup setup);
