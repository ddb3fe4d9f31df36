#pragma once

// Holds the input off as long as it is there: for what plays by itself longer than a moment, as when presents fly or
// the map travels. A tap makes the rest quick.
//
//   const HeldInput held;
//   co_yield map.PanToDot(dot, 3);
class HeldInput {
public:
    HeldInput();
    ~HeldInput();
    HeldInput(const HeldInput&) = delete;
    HeldInput& operator=(const HeldInput&) = delete;
};
