#include "engine/render/Texture.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

namespace {

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

TEST(Texture, KeepsItsPixelsInAFile) {
    Texture texture;
    texture.SetPixels(1, 2, {255, 0, 0, 255, 0, 0, 255, 128});
    const auto file = std::filesystem::path(testing::TempDir()) / "texture.png";
    ASSERT_TRUE(texture.Save(file));
    Texture read;
    ASSERT_TRUE(read.Decode(ReadFile(file)));
    EXPECT_EQ(read.Height(), 2);
    EXPECT_EQ(read.Pixels(), texture.Pixels());
    EXPECT_FALSE(texture.Save("/dev/null/texture.png"));
}

TEST(Texture, RefusesWhatIsNoPicture) {
    Texture texture;
    texture.SetPixels(2, 2, std::vector<std::uint8_t>(16, 7));
    const auto file = std::filesystem::path(testing::TempDir()) / "texture.png";
    ASSERT_TRUE(texture.Save(file));
    const std::string good = ReadFile(file);

    std::string huge = good;
    huge[16] = huge[20] = '\x10';  // 268 million pixels a side
    const std::string hugeJpeg("\xFF\xD8\xFF\xC0\x00\x11\x08\xFF\xFF\xFF\xFF\x03\x01\x22\x00", 15);
    const std::string endlessJpeg("\xFF\xD8\xFF\xE0\x00\x00\xFF\xE0\x00\x00\xFF\xE0\x00\x00", 14);
    for (const std::string& bytes : {std::string(), std::string("GIF89a"), good.substr(0, 20),
                                     good.substr(0, good.size() / 2), huge, hugeJpeg, endlessJpeg}) {
        EXPECT_FALSE(texture.Decode(bytes)) << bytes.size() << " bytes";
        EXPECT_EQ(texture.Width(), 2);
        EXPECT_EQ(texture.Pixels()[0], 7);
    }
}
