#pragma once

#include <vector>

#include "ui/UISprite.h"

// The block Hearts: as many as a player can have, the largest in the middle. It is filled first; the next one that
// comes back is marked.
class HeartFan final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().Field("heart", &HeartFan::heart).Field("width", &HeartFan::width);
    }
    void Show(int lives, int most, bool areOfTournament);

private:
    void Arrange(std::size_t count);

    Handle<UISprite> heart;  // the others are copies of it
    float width = 0;
    std::vector<Handle<UISprite>> hearts;  // from the middle outwards
};
