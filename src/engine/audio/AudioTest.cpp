#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <SDL.h>

#include <cmath>
#include <fstream>
#include <numbers>

#include "baker/sound/OggFile.h"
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
        // The first frames are skipped, for the limiter is late, and what was stopped fades away.
        constexpr std::size_t late = 2 * 700;
        float loudest = 0;
        for (const float sample : device.LastFrame().subspan(late)) loudest = std::max(loudest, std::abs(sample));
        return loudest;
    }

    AudioDevice device{AudioDevice::Output::Silent};
    Scene scene;
};

// The sound of a file with these bytes.
std::shared_ptr<AudioClip> LoadSound(const std::string& bytes) {
    std::ofstream(testing::TempDir() + "Sound.ogg", std::ios::binary) << bytes;
    Resources::SetFolders({testing::TempDir()});
    return Resources::Load<AudioClip>("Sound");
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

TEST_F(AudioTest, NothingClicksHoweverASoundIsCutShort) {
    // From its loudest moment, the slow wave would jump to silence.
    const std::pair<const char*, std::function<void(AudioSource&)>> ends[] = {
        {"stopped", [](AudioSource& source) { source.Stop(); }},
        {"paused", [](AudioSource& source) { source.Pause(); }},
        {"replaced", [](AudioSource& source) { source.SetClip(nullptr); }},
        {"destroyed", [](AudioSource& source) { source.Owner().Destroy(); }},
        {"faded away", [](AudioSource& source) { source.FadeAway(.02f); }}};
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        AudioSource& source = MakeSource(MakeClip(second, .5f, .1f));
        source.Play();
        Frame(320.0f / AudioDevice::sampleRate);
        std::vector<float> heard(device.LastFrame().begin(), device.LastFrame().end());
        end(source);
        for (int i = 0; i < 5; ++i) {
            Frame(.02f);
            heard.insert(heard.end(), device.LastFrame().begin(), device.LastFrame().end());
        }
        float step = 0;
        for (std::size_t i = 2; i < heard.size(); ++i) step = std::max(step, std::abs(heard[i] - heard[i - 2]));
        EXPECT_LT(step, .005f);
        EXPECT_GT(std::ranges::max(heard), .2f);
        EXPECT_EQ(heard.back(), 0);
    }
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

// Long sounds are read from their file while they play. Nobody must hear that, neither in the middle nor where the
// sound begins again.
TEST_F(AudioTest, PlaysALongSoundFromItsFileWithoutASeam) {
    constexpr int frames = 7 * AudioDevice::sampleRate;
    std::vector<float> left(frames), right(frames);
    for (std::size_t i = 0; i < frames; ++i) {
        left[i] = .5f * std::sin(2 * std::numbers::pi_v<float> * static_cast<float>(i % 100) / 100);
        right[i] = -left[i];
    }
    const auto clip = LoadSound(Sound::ToOgg(left, right, AudioDevice::sampleRate, .4f));
    ASSERT_EQ(clip->Frames(), frames);
    EXPECT_TRUE(clip->Open()->samples.empty());
    std::vector<std::int16_t> samples(2 * frames);
    clip->Open()->Read(0, samples);

    const auto play = [&](const std::shared_ptr<AudioClip>& played) {
        AudioSource& source = MakeSource(played);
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
    const std::vector<float> heard = play(clip);
    EXPECT_EQ(heard, play(std::make_shared<AudioClip>(Recording{AudioDevice::sampleRate, 2, samples})));
    for (std::size_t i = 0; i < frames; ++i) {
        samples[2 * i] = static_cast<std::int16_t>(32767 * left[i]);
        samples[2 * i + 1] = static_cast<std::int16_t>(32767 * right[i]);
    }
    EXPECT_THAT(heard,
                testing::Pointwise(testing::FloatNear(.02f),
                                   play(std::make_shared<AudioClip>(Recording{AudioDevice::sampleRate, 2, samples}))));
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
    Log::Capture log;
    const auto clip = LoadSound("RIFF....WAVEfmt ");
    EXPECT_EQ(log.Text(), "");
    AudioSource& source = MakeSource(clip);
    source.Play();
    source.Play();
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_EQ(clip->Length(), 0);
    EXPECT_EQ(log.Text(), "error: Sound.ogg: this is no Ogg file with Vorbis\n");
}

TEST_F(AudioTest, PlaysWhatIsLeftOfADamagedFile) {
    const std::vector<float> silence(AudioDevice::sampleRate);
    const std::string whole = Sound::ToOgg(silence, silence, AudioDevice::sampleRate, .4f);
    for (std::size_t size = 0; size < whole.size(); size += 97) {
        std::string other = whole;
        other[size] = static_cast<char>(~other[size]);
        for (const std::string& damaged : {whole.substr(0, size), other, whole + other}) {
            Log::Capture log;
            const auto clip = LoadSound(damaged);
            EXPECT_LE(clip->Frames(), AudioDevice::sampleRate);
            EXPECT_EQ(clip->Frames() == 0, !log.Text().empty()) << size;
        }
    }
}

TEST(AudioDevice, FindsTheSpeakersAgainWhenTheyHaveVanished) {
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "dummy");
    {
        AudioDevice device(AudioDevice::Output::Speakers);
        constexpr SDL_AudioDeviceID speakers = 2;  // the first number that is given
        ASSERT_EQ(SDL_GetAudioDeviceStatus(speakers), SDL_AUDIO_PLAYING);
        SDL_CloseAudioDevice(speakers);
        device.Frame(second / 60);
        EXPECT_EQ(SDL_GetAudioDeviceStatus(speakers), SDL_AUDIO_PLAYING);

        device.SetPaused(true);
        EXPECT_EQ(SDL_GetAudioDeviceStatus(speakers), SDL_AUDIO_STOPPED) << "a minimised game holds them";
        device.SetPaused(false);
        device.Frame(second / 60);
        EXPECT_EQ(SDL_GetAudioDeviceStatus(speakers), SDL_AUDIO_PLAYING);
    }
    SDL_Quit();
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
}

// Newer versions of SDL stay connected to a sound service that has ended.
TEST(AudioDevice, BeginsAnewWhenTheSoundServiceHasEnded) {
    const std::string file = testing::TempDir() + "sound";
    SDL_SetHint(SDL_HINT_AUDIODRIVER, "disk");
    setenv("SDL_DISKAUDIOFILE", file.c_str(), true);
    {
        AudioDevice device(AudioDevice::Output::Speakers);
        constexpr SDL_AudioDeviceID speakers = 2;
        ASSERT_EQ(SDL_GetAudioDeviceStatus(speakers), SDL_AUDIO_PLAYING);
        setenv("SDL_DISKAUDIOFILE", "/nowhere/sound", true);
        SDL_CloseAudioDevice(speakers);
        device.Frame(second / 60);
        EXPECT_FALSE(SDL_WasInit(SDL_INIT_AUDIO));
        setenv("SDL_DISKAUDIOFILE", file.c_str(), true);
        device.Frame(3 * second);
        EXPECT_EQ(SDL_GetAudioDeviceStatus(speakers), SDL_AUDIO_PLAYING);
    }
    SDL_Quit();
    SDL_ResetHint(SDL_HINT_AUDIODRIVER);
    unsetenv("SDL_DISKAUDIOFILE");
}
