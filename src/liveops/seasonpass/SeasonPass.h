// The season pass: a month of small presents for playing, and more of them for who buys the pass. Levels that are won
// for the first time give points, points reach stages, and each stage has a free reward and one of the pass.
#pragma once

// The badge of new points on the map's button.
class ISeasonPassMapButtonTokensPlacement {
public:
    virtual ~ISeasonPassMapButtonTokensPlacement() = default;
    virtual void UpdateLastKnownPoints() = 0;  // the player knows of those that he has: they don't fly any more
};
