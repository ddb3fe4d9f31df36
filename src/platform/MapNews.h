// What has begun on the map without a window, by the button beside it that tells of it until it is tapped.
#pragma once

#include <map>
#include <string>

#include "runtime/Stored.h"

class MapNews {
public:
    bool Has(const std::string& button) const { return stored->buttons.contains(button); }
    void Add(const std::string& button) {
        stored->buttons[button] = false;
        stored.Save();
    }
    void WereSeen(const std::string& button) {
        if (stored->buttons.erase(button) > 0) stored.Save();
    }
    bool PointOut(const std::string& button) {  // true once for each
        const auto found = stored->buttons.find(button);
        if (found == stored->buttons.end() || found->second) return false;
        found->second = true;
        stored.Save();
        return true;
    }

private:
    struct State {
        std::map<std::string, bool> buttons;  // whether they were pointed out
        static void Describe(auto& type) { type.Json("buttons", &State::buttons); }
    };
    Stored<State> stored{"", "MapNews"};
};
