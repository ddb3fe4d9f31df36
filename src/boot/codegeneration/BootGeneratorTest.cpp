/*
 * Checks that builders are sorted by their needs and that code is generated only for an order that
 * works. The tower needs the bell's string and the bell needs a clock, which no builder makes, so
 * a clock has to come from the objects handed in. The same order is then tried with no clock, one
 * and two.
 */
#include "boot/BootGenerator.h"

#include "boot/BuilderOf.h"
#include "boot/SystemBuilder.h"

#include <gtest/gtest.h>

namespace {

struct ITownClock {
    virtual ~ITownClock() = default;
    virtual int Now() = 0;
};
struct ChurchClock : ITownClock {
    int Now() override { return 1; }
};
// It is also a ChurchClock by inheritance, but the test stores it under its own class with
// ITownClock as its view.
struct StationClock final : ChurchClock {};

struct BellSystem {
    std::shared_ptr<std::string> sound;
};
struct BellSystemBuilder final : SystemBuilder<BellSystem, ITownClock> {
    BellSystem Build() { return {}; }
};
struct TowerSystem {
    std::shared_ptr<int> height;
};
struct TowerSystemBuilder final : SystemBuilder<TowerSystem, std::string> {
    TowerSystem Build() { return {}; }
};

}  // namespace

// What is written for the whole game is compiled, and compared with its boot, in the room `game`.
TEST(BootGenerator, PutsBuildersInOrderAndSaysWhatIsWrong) {
    const std::vector builders{BuilderOf<TowerSystemBuilder>(), BuilderOf<BellSystemBuilder>()};
    EXPECT_THROW(BootOrderResolver(builders).GetBootOrder({}), Error) << "there is no clock";

    BuildResults objects;
    objects.Add<ChurchClock, ITownClock>(std::make_shared<ChurchClock>());
    const auto order = BootOrderResolver(builders).GetBootOrder(objects);
    ASSERT_EQ(order.size(), 2u);
    EXPECT_EQ(order[0].type, &keyOf<BellSystemBuilder>);
    // The second builder, number 1, is handed the first object of the first system, both counted
    // from 0: the bell's sound.
    EXPECT_NE(BootGenerator().Generate(order, objects, {}).find("systemBuilder1({system0Object0});"),
              std::string::npos);
    EXPECT_THROW(BootGenerator().Generate(builders, objects, {}), Error) << "the tower comes before its bell";

    // Now two objects serve as ITownClock, so an order that worked a moment ago is refused.
    objects.Add<StationClock, ITownClock>(std::make_shared<StationClock>());
    EXPECT_THROW(BootGenerator().Generate(order, objects, {}), Error) << "which of the clocks?";
}
