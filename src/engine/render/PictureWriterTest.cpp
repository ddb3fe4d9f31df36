#include "engine/render/PictureWriter.h"

#include <gmock/gmock.h>

namespace {

DecodedPicture MakePicture(int width, int height) {
    DecodedPicture picture{width, height, {}};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (const int part : {x < width / 2 ? 200 : 0, y < height / 2 ? 100 : 0, 7, 255})
                picture.pixels.push_back(static_cast<std::uint8_t>(part));
    return picture;
}

}  // namespace

TEST(PictureWriter, WritesWhatTheReaderReads) {
    const DecodedPicture picture = MakePicture(30, 20);
    const auto read = DecodePicture(EncodePng(picture));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->width, 30);
    EXPECT_EQ(read->pixels, picture.pixels);
}

TEST(PictureWriter, ShrinksToTheLongestSideAndKeepsTheProportions) {
    using Size = std::pair<int, int>;
    for (const auto& [from, to] : {std::pair<Size, Size>{{400, 300}, {102, 77}},
                                   {{102, 80}, {102, 80}},
                                   {{3, 800}, {1, 102}},
                                   {{1, 1}, {1, 1}}}) {
        const DecodedPicture small = ShrinkPicture(MakePicture(from.first, from.second), 102);
        EXPECT_EQ(Size(small.width, small.height), to);
        EXPECT_EQ(small.pixels.size(), static_cast<std::size_t>(4 * to.first * to.second));
    }
    const DecodedPicture quarters = ShrinkPicture(MakePicture(64, 64), 2);
    EXPECT_THAT(quarters.pixels, testing::ElementsAre(200, 100, 7, 255, 0, 100, 7, 255, 200, 0, 7, 255, 0, 0, 7, 255));
}
