#include "runtime/Random.h"

#include <gtest/gtest.h>

#include "base/Errors.h"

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

TEST(Random, SeededSourcesRepeatAndKeepTheirBounds) {
    SeededRandomFactory factory;
    const auto first = factory.MakeRandom(-7), second = factory.MakeRandom(-7), other = factory.MakeRandom(8);
    int counts[4] = {}, different = 0;
    for (int i = 0; i < 4000; ++i) {
        const int drawn = first->Range(-2, 2);
        ASSERT_EQ(drawn, second->Range(-2, 2));
        different += drawn != other->Range(-2, 2);
        ASSERT_TRUE(drawn >= -2 && drawn < 2);
        ++counts[drawn + 2];
        const float share = first->GetNextFloat();
        ASSERT_EQ(share, second->GetNextFloat());
        ASSERT_TRUE(share >= 0 && share < 1);
    }
    for (const int count : counts) EXPECT_NEAR(count, 1000, 150);
    EXPECT_NEAR(different, 3000, 150);

    EXPECT_EQ(first->Range(INT_MIN, INT_MAX), second->Range(INT_MIN, INT_MAX));
    EXPECT_EQ(first->Range(5, 5), 5);
    EXPECT_EQ(first->RangeFloat(2, 1), 2);
    EXPECT_THROW(first->Range(6, 5), Error);
    EXPECT_NO_THROW(EngineRandomFactory().MakeRandom(0)->Range(0, 9));
    EXPECT_THROW(EngineRandomFactory().MakeRandom(7), Error);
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
