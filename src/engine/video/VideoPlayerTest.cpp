#include "engine/video/VideoPlayer.h"

#include <gtest/gtest.h>

#include <fstream>
#include <numbers>

#include "engine/app/Time.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Scene.h"
#include "film/FilmWriter.h"

namespace {

constexpr int frameRate = 30;

// Each second has a colour: red, green, blue, and again. One sound lasts as long.
void WriteFilm(const std::filesystem::path& file, float seconds, int width = 90, int height = 160) {
    FilmWriter writer(file, width, height, frameRate, AudioDevice::sampleRate);
    std::vector<std::uint8_t> pixels(static_cast<std::size_t>(4 * width * height));
    std::vector<float> sound(2 * AudioDevice::sampleRate / frameRate);
    for (std::size_t i = 0; i < sound.size(); ++i)
        sound[i] = 0.5f * static_cast<float>(std::sin(2 * std::numbers::pi * static_cast<double>(i / 2) / 49));
    for (int frame = 0; frame < static_cast<int>(seconds * frameRate); ++frame) {
        for (std::size_t i = 0; i < pixels.size(); ++i)
            pixels[i] = i % 4 == 3 || i % 4 == static_cast<std::size_t>(frame / frameRate % 3) ? 255 : 0;
        writer.AddPicture(pixels);
        writer.AddSound(sound);
    }
    writer.Finish();
}

std::string Read(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

struct VideoPlayerTest : testing::Test {
    VideoPlayerTest() {
        player = &SceneObject::Create("film").Add<VideoPlayer>();
        ended = player->ended.Subscribe([this] { ++ends; });
        failed = player->failed.Subscribe([this](const std::string& problem) { problems.push_back(problem); });
    }
    void Run(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) {
            Time::NextFrame(1.0f / 60);
            scene.Step();
            scene.Sweep();
            device.Frame(1.0f / 60);
        }
    }
    // Red, green or blue.
    int Colour() const {
        const auto& pixels = player->Picture()->Pixels();
        const auto middle = pixels.begin() + static_cast<std::ptrdiff_t>(pixels.size() / 8 * 4);
        return static_cast<int>(std::max_element(middle, middle + 3) - middle);
    }
    std::string Fails(const std::string& bytes) {
        std::ofstream(film, std::ios::binary) << bytes;
        problems.clear();
        player->Prepare(film);
        Run(0.1f);
        EXPECT_FALSE(player->IsPrepared());
        EXPECT_EQ(problems.size(), 1u);
        return problems.empty() ? "" : problems[0];
    }

    const std::filesystem::path folder = testing::TempDir(), film = folder / "film.mp4";
    AudioDevice device{AudioDevice::Output::Silent};
    Scene scene;
    Handle<VideoPlayer> player;
    Subscription ended, failed;
    int ends = 0;
    std::vector<std::string> problems;
};

}  // namespace

TEST_F(VideoPlayerTest, ShowsWhatItsSoundHasReached) {
    ASSERT_TRUE(VideoPlayer::CanPlay());
    WriteFilm(film, 3);
    player->Prepare(film);
    Run(0.1f);
    ASSERT_TRUE(player->IsPrepared());
    EXPECT_NEAR(player->Length(), 3, 0.01);
    EXPECT_EQ(player->Picture()->Width(), 90);
    player->Play();
    Run(0.5f);
    EXPECT_EQ(Colour(), 0);
    EXPECT_GT(*std::ranges::max_element(device.LastFrame()), 0.3f);
    Run(1);
    EXPECT_EQ(Colour(), 1);
    EXPECT_NEAR(player->Seconds(), 1.5f, 0.05f);
    EXPECT_NEAR(player->Frame(), 45, 2);
    player->Get<AudioSource>()->SetSeconds(2.5f);
    Run(0.1f);
    EXPECT_EQ(Colour(), 2);
    Run(0.6f);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_TRUE(problems.empty());

    player->Prepare(film);
    player->isSilent = true;
    Run(0.1f);
    player->Play();
    Run(1.5f);
    EXPECT_EQ(Colour(), 1);
    EXPECT_LT(*std::ranges::max_element(device.LastFrame()), 0.001f);
}

// Films are downloaded: what calls itself one may be anything.
TEST_F(VideoPlayerTest, PlaysNothingButWholeFilms) {
    WriteFilm(film, 2);
    const std::string whole = Read(film);
    EXPECT_EQ(Fails(""), "this is no film: Invalid data found when processing input");
    EXPECT_EQ(Fails("Dear players, this is a letter."), "this is no film: Invalid data found when processing input");
    EXPECT_EQ(Fails(whole.substr(0, whole.size() - 2000)), "its end is missing");
    EXPECT_NE(Fails(whole.substr(0, 300)), "");
    // A list of films would have other files opened.
    EXPECT_NE(Fails("#EXTM3U\n#EXTINF:2,\n" + (folder / "other.mp4").string() + "\n#EXT-X-ENDLIST\n"), "");
    EXPECT_NE(Fails("ffconcat version 1.0\nfile other.mp4\n"), "");

    player->Prepare(folder / "missing.mp4");
    Run(0.1f);
    EXPECT_EQ(problems.back(), "there is no such file");
    std::filesystem::resize_file(film, 65 << 20);
    player->Prepare(film);
    Run(0.1f);
    EXPECT_EQ(problems.back(), "it is too large");
    WriteFilm(film, 121, 16, 16);
    player->Prepare(film);
    Run(0.1f);
    EXPECT_EQ(problems.back(), "a film of 121 seconds isn't shown");
    WriteFilm(film, 0.1f, 1922, 64);
    player->Prepare(film);
    Run(0.1f);
    EXPECT_EQ(problems.back(), "pictures of 1922 x 64 aren't shown");
    EXPECT_EQ(ends, 0);
}

// Reading a damaged file always ends, with a picture or with an error. With MORE_DAMAGE=4000 in the environment the
// test tries that many files.
TEST_F(VideoPlayerTest, SurvivesDamagedFilms) {
    WriteFilm(film, 0.5f, 32, 32);
    const std::string whole = Read(film);
    std::uint32_t random = 1;
    const auto next = [&](std::size_t below) {
        random = random * 1664525 + 1013904223;
        return static_cast<std::size_t>(random >> 8) % below;
    };
    const char* const more = std::getenv("MORE_DAMAGE");
    const std::size_t head = whole.find("mdat");
    for (int round = 0; round < (more ? std::atoi(more) : 40); ++round) {
        std::string damaged = whole;
        for (int i = 0; i < 1 + round % 8; ++i)
            damaged[next(round % 2 ? head : damaged.size())] = static_cast<char>(next(256));
        std::ofstream(film, std::ios::binary) << damaged;
        ends = 0;
        problems.clear();
        player->Prepare(film);
        Run(0.05f);
        player->Play();
        player->Get<AudioSource>()->SetSeconds(0.4f);
        Run(player->IsPrepared() ? std::min(1.0f, player->Length()) + 0.1f : 0);
        EXPECT_LE(ends + static_cast<int>(problems.size()), 1);
        player->Stop();
    }
}
