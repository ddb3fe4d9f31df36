#include "engine/render/Texture.h"

#include <SDL_image.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "base/Log.h"
#include "engine/render/PictureReader.h"

namespace {

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

std::string MakeJpeg(const std::filesystem::path& file, int width) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, 8, 24, SDL_PIXELFORMAT_RGB24);
    EXPECT_EQ(IMG_SaveJPG(surface, file.c_str(), 90), 0);
    SDL_FreeSurface(surface);
    return ReadFile(file);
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

// A comment that shows one size, in front of another one that the decoder finds.
TEST(Texture, RefusesPicturesThatHideTheirSize) {
    const auto file = std::filesystem::path(testing::TempDir()) / "hidden";
    const std::string jpeg = MakeJpeg(file, 8), wideJpeg = MakeJpeg(file, 9000);
    const std::string padding(3, '\xFF');
    std::string comment(0xFFFF, ' ');
    comment.replace(0, 2, "\xFF\xFF");                                                       // its length
    comment.replace(0xFEFF - 1, 9, std::string("\xFF\xC0\x00\x11\x08\x00\x40\x00\x40", 9));  // where 0xFEFF leads

    Texture wide;
    wide.SetPixels(9000, 1, std::vector<std::uint8_t>(4 * 9000));
    ASSERT_TRUE(wide.Save(file));
    const std::string widePng = ReadFile(file), head(
                                                    "\0\0\0\x0D"
                                                    "teXt\0\0\0\x40\0\0\0\x40\x08\x06\0\0\0\0\0\0\0",
                                                    25);

    Texture texture;
    EXPECT_TRUE(texture.Decode(jpeg.substr(0, 2) + padding + jpeg.substr(2)));
    EXPECT_EQ(texture.Width(), 8);
    EXPECT_FALSE(texture.Decode(wideJpeg.substr(0, 2) + "\xFF\xFF\xFE" + comment + wideJpeg.substr(2)));
    EXPECT_FALSE(texture.Decode(widePng.substr(0, 8) + head + widePng.substr(8)));
}

// As when a disk fails in the middle of a file: opening a folder succeeds, and reading it doesn't.
TEST(PictureReader, HasNoPictureWhenTheFileCannotBeRead) {
    const Log::Capture complaint;
    const auto request = PictureReader::Read(testing::TempDir());
    request->Await();
    EXPECT_FALSE(request->picture);
    EXPECT_TRUE(complaint.Text().contains("can't be read"));
}
