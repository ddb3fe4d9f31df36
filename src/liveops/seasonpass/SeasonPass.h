// The season pass: a month of small presents for playing, and more of them for players who buy the pass. Levels that
// are won for the first time give points, points reach stages, and each stage has a free reward and one of the pass.
#pragma once

// The badge of new points on the map's button.
class ISeasonPassMapButtonTokensPlacement {
public:
    virtual ~ISeasonPassMapButtonTokensPlacement() = default;
    // Marks all present points as seen, so that they don't fly to the button any more.
    virtual void UpdateLastKnownPoints() = 0;
};
