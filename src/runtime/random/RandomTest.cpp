#include "runtime/Random.h"

#include <gtest/gtest.h>

TEST(Random, NoiseIsTheSameEverywhere) {
    NoiseRng noise;
    EXPECT_EQ(noise.GetNextValue(), 39386595u);
    EXPECT_EQ(noise.GetNextValue(), 211550770u);
    EXPECT_EQ(noise.GetNextValue(), 1098393506u);

    const std::pair<int, std::vector<int>> draws[] = {{0, {0, 0, 2, 4, 0, 1, 2, 3, 5, 8}},
                                                      {12345, {2, 1, 8, 4, 2, 4, 6, 4, 6, 7}}};
    for (const auto& [seed, expected] : draws) {
        NoiseRng random(seed);
        for (const int value : expected) EXPECT_EQ(random.Range(0, 10), value);
    }
}

TEST(Random, ShufflesRepeatablyAndMovesEverythingWhenAsked) {
    const auto shuffled = [](int seed, void (*shuffle)(std::vector<int>&, IRandom&)) {
        std::vector<int> list{0, 1, 2, 3, 4, 5, 6, 7};
        NoiseRng random(seed);
        shuffle(list, random);
        return list;
    };
    EXPECT_EQ(shuffled(0, Shuffle<int>), (std::vector{0, 1, 3, 5, 4, 2, 6, 7}));
    EXPECT_EQ(shuffled(12345, Shuffle<int>), (std::vector{1, 2, 7, 5, 3, 6, 0, 4}));
    EXPECT_EQ(shuffled(12345, ShuffleNoSameIndices<int>), (std::vector{2, 0, 7, 5, 3, 6, 1, 4}));
}

TEST(Lottery, DrawsByWeightAndTakesOut) {
    Lottery<char> lottery;
    lottery.Add(1, 'A');
    lottery.Add(3, 'B');
    lottery.Add(6, 'C');
    NoiseRng random(12345);
    std::string drawn;
    for (int i = 0; i < 10; ++i) drawn += lottery.PickRandomItem(random);
    EXPECT_EQ(drawn, "BBCCBCCCCC");

    Lottery<int> once(std::vector{1, 2, 3});
    int sum = 0;
    while (once.Count() > 0) sum += once.PickRandomItem(true);
    EXPECT_EQ(sum, 6);
    EXPECT_EQ(once.PickRandomItem(), 0);
}
