#include <gtest/gtest.h>

#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Scene.h"

namespace {

constexpr float second = 1;

std::shared_ptr<AudioClip> MakeClip(float seconds, float amplitude, float wavesPer128Frames = 8) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(seconds * AudioDevice::sampleRate));
    for (std::size_t i = 0; i < samples.size(); ++i) {
        samples[i] = static_cast<std::int16_t>(
            32767 * amplitude * std::sin(2 * std::numbers::pi * wavesPer128Frames * static_cast<double>(i) / 128));
    }
    return std::make_shared<AudioClip>(Recording{AudioDevice::sampleRate, 1, std::move(samples)});
}

struct AudioTest : testing::Test {
    AudioSource& MakeSource(std::shared_ptr<AudioClip> clip) {
        AudioSource& source = SceneObject::Create("source").Add<AudioSource>();
        source.SetClip(std::move(clip));
        return source;
    }
    void Frame(float seconds) {
        Time::NextFrame(seconds);
        scene.Step();
        scene.Sweep();
        device.Frame(seconds);
    }
    float Loudest() const {
        // The limiter still has the end of the frame before.
        constexpr std::size_t late = 2 * 100;
        float loudest = 0;
        for (const float sample : device.LastFrame().subspan(late)) loudest = std::max(loudest, std::abs(sample));
        return loudest;
    }

    AudioDevice device{AudioDevice::Output::Silent};
    Scene scene;
};

std::string MakeWave(int channels, int bits, std::uint32_t dataSize, std::size_t bytes) {
    std::string file = "RIFF....WAVEfmt ";
    const auto put = [&](auto value) { file.append(reinterpret_cast<const char*>(&value), sizeof value); };
    put(std::uint32_t{16}), put(std::uint16_t{1}), put(static_cast<std::uint16_t>(channels)), put(std::uint32_t{44100});
    put(std::uint32_t{0}), put(std::uint16_t{0}), put(static_cast<std::uint16_t>(bits));
    file += "LIST";
    put(std::uint32_t{3});
    file += "abc.data";
    put(dataSize);
    return file + std::string(bytes, '\1');
}

}  // namespace

TEST_F(AudioTest, PlaysPausesStopsAndEnds) {
    AudioSource& source = MakeSource(MakeClip(second, .5f));
    Frame(.1f);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(Loudest(), 0);

    source.Play();
    EXPECT_TRUE(source.IsPlaying());
    Frame(.25f);
    EXPECT_NEAR(source.Seconds(), .25f, .01f);
    EXPECT_GT(Loudest(), .2f);

    source.Pause();
    Frame(.25f);
    Frame(.25f);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(Loudest(), 0);
    EXPECT_NEAR(source.Seconds(), .25f, .01f);

    source.SetPitch(2);
    source.Play();
    Frame(.25f);
    EXPECT_NEAR(source.Seconds(), .75f, .02f);
    Frame(.25f);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(source.Frame(), source.Clip()->Frames());
    source.SetVolume(.9f);
    Frame(.1f);
    EXPECT_FALSE(source.IsPlaying());

    source.Play();
    Frame(.1f);
    EXPECT_NEAR(source.Seconds(), .2f, .02f);
    source.Stop();
    Frame(.1f);
    EXPECT_EQ(source.Frame(), 0);
    EXPECT_EQ(Loudest(), 0);
}

TEST_F(AudioTest, KeepsPlayingTheSameClipAndStopsForAnother) {
    const auto clip = MakeClip(second, .5f);
    AudioSource& source = MakeSource(clip);
    source.Play();
    Frame(.1f);
    source.SetClip(clip);
    EXPECT_TRUE(source.IsPlaying());
    source.SetClip(MakeClip(second, .5f));
    EXPECT_FALSE(source.IsPlaying());
    source.Play();
    Frame(.1f);
    EXPECT_NEAR(source.Seconds(), .1f, .01f);
    source.Owner().Destroy();
    Frame(.1f);
    EXPECT_EQ(Loudest(), 0);
}

TEST_F(AudioTest, StartsAndMovesSeveralSourcesTogether) {
    std::vector<AudioSource*> sources;
    for (int i = 0; i < 5; ++i) sources.push_back(&MakeSource(MakeClip(second, .1f)));
    for (AudioSource* source : sources) source->Play();
    Frame(.3f);
    for (AudioSource* source : sources) source->SetFrame(1000);
    Frame(.1f);
    for (AudioSource* source : sources) EXPECT_EQ(source->Frame(), 1000 + 4410);

    sources[0]->SetLoops(true);
    sources[0]->SetFrame(44100 + 500);
    sources[1]->SetFrame(44100 + 500);
    EXPECT_EQ(sources[0]->Frame(), 500);
    EXPECT_FALSE(sources[1]->IsPlaying());
    Frame(1);
    EXPECT_EQ(sources[0]->Frame(), 500);
    EXPECT_TRUE(sources[0]->IsPlaying());
}

TEST_F(AudioTest, ShowsTheSpectrumOfWhatPlaysWhateverTheVolume) {
    AudioSource& source = MakeSource(MakeClip(second, .5f, 8));
    source.SetVolume(0);
    source.Play();
    Frame(.5f);
    EXPECT_EQ(Loudest(), 0);
    std::array<float, 64> levels{};
    source.ReadSpectrum(levels);
    EXPECT_NEAR(levels[8], .5f, .001f);
    EXPECT_NEAR(levels[7], 0, .001f);
    EXPECT_NEAR(levels[20], 0, .001f);
    source.Pause();
    source.ReadSpectrum(levels);
    EXPECT_EQ(levels[8], 0);
}

TEST_F(AudioTest, StaysBelowTheLimitHoweverMuchPlays) {
    std::vector<AudioSource*> sources;
    for (int i = 0; i < 12; ++i) sources.push_back(&MakeSource(MakeClip(second, .9f, 8 + static_cast<float>(i))));
    sources[0]->Play();
    Frame(.1f);
    const float alone = Loudest();
    EXPECT_GT(alone, .5f);
    for (AudioSource* source : sources) source->Play();
    for (int i = 0; i < 8; ++i) {
        Frame(.1f);
        EXPECT_LE(Loudest(), .8914f);
        EXPECT_GT(Loudest(), .6f);
    }
    for (AudioSource* source : sources) source->Stop();
    Frame(1);
    sources[0]->Play();
    Frame(.1f);
    EXPECT_NEAR(Loudest(), alone, .01f);
}

// Music isn't held in memory, which nobody should hear: neither in the middle, nor where it begins again.
TEST_F(AudioTest, PlaysALongSoundFromItsFileAsFromMemory) {
    constexpr int frames = 7 * AudioDevice::sampleRate;
    std::vector<std::int16_t> samples(2 * frames);
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = static_cast<std::int16_t>((i * i / 64) % 16000);
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("long-audio-test-{}", ::getpid());
    std::filesystem::create_directories(folder);
    std::string file = MakeWave(2, 16, 4 * frames, 0);
    file.append(reinterpret_cast<const char*>(samples.data()), 2 * samples.size());
    std::ofstream(folder / "Long.wav", std::ios::binary) << file;
    Resources::SetFolders({folder});

    const auto play = [&](const std::shared_ptr<AudioClip>& clip) {
        AudioSource& source = MakeSource(clip);
        source.SetLoops(true);
        source.Play();
        source.SetFrame(frames - 5000);
        Frame(.3f);
        EXPECT_EQ(source.Frame(), 8230);
        std::vector<float> heard(device.LastFrame().begin(), device.LastFrame().end());
        std::array<float, 8> last{};
        source.ReadOutput(last);
        heard.insert(heard.end(), last.begin(), last.end());
        source.Stop();
        Frame(.1f);
        return heard;
    };
    const auto fromFile = Resources::Load<AudioClip>("Long");
    ASSERT_TRUE(fromFile);
    EXPECT_TRUE(fromFile->Open()->samples.empty());
    EXPECT_EQ(play(fromFile), play(std::make_shared<AudioClip>(Recording{AudioDevice::sampleRate, 2, samples})));
    Resources::SetFolders({});
    std::filesystem::remove_all(folder);
}

TEST_F(AudioTest, DestroysItsObjectAfterRealTime) {
    AudioSource& source = MakeSource(MakeClip(second, .5f));
    const Handle<AudioSource> handle = &source;
    source.DestroyObjectAfter(.5f);
    Time::SetScale(4);
    Frame(.3f);
    EXPECT_TRUE(handle);
    Frame(.3f);
    EXPECT_FALSE(handle);
    Time::SetScale(1);
}

TEST_F(AudioTest, NamesADamagedFileOnceAndStaysSilent) {
    const auto folder = std::filesystem::temp_directory_path() / fmt::format("audio-test-{}", ::getpid());
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "Broken.wav") << MakeWave(1, 16, 500, 400);
    Resources::SetFolders({folder});
    Log::Capture log;
    const auto clip = Resources::Load<AudioClip>("Broken");
    ASSERT_TRUE(clip);
    EXPECT_EQ(log.Text(), "");
    AudioSource& source = MakeSource(clip);
    source.Play();
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(clip->Length(), 0);
    EXPECT_EQ(log.Text(), "error: Broken.wav: the sound should have 500 bytes, and 400 are left\n");
    Resources::SetFolders({});
    std::filesystem::remove_all(folder);
}

TEST(AudioClipTest, ReadsWaveFilesAndSaysWhatIsWrongWithDamagedOnes) {
    const std::string stereo = MakeWave(2, 16, 400, 400);
    EXPECT_EQ(ReadWave(stereo).sound.size(), 400u);
    EXPECT_EQ(ReadWave(stereo).channels, 2);

    const std::string whole = MakeWave(1, 16, 400, 400);
    for (std::size_t size = 0; size < whole.size(); ++size)
        EXPECT_THROW(ReadWave(whole.substr(0, size)), Error) << size;
    for (const auto& [file, expected] :
         {std::pair{MakeWave(1, 16, 0xFFFFFFFF, 400), "the sound should have 4294967295 bytes, and 400 are left"},
          {MakeWave(0, 16, 400, 400), "1 or 2 channels, not 0"},
          {MakeWave(1, 8, 400, 400), "16 bits are needed, not of 8"},
          {MakeWave(2, 16, 399, 400), "no whole number of samples"},
          {MakeWave(1, 16, 0, 400), "no whole number of samples"},
          {std::string("GIF89a and more bytes"), "this is no WAV file"}}) {
        try {
            ReadWave(file);
            ADD_FAILURE() << expected;
        } catch (const Error& error) {
            EXPECT_NE(std::string(error.what()).find(expected), std::string::npos) << error.what();
        }
    }
}
