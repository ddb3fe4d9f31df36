#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Scene.h"
#include "presentation/AudioClientSystemBuilder.h"
#include "presentation/IMapMusicOwner.h"
#include "presentation/MultiTrack.h"
#include "presentation/MusicSystemBuilder.h"
#include "presentation/SoundDatabase.h"
#include "presentation/sound/AudioButton.h"
#include "runtime/Fiber.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

SoundDefinition MakeMusic() {
    SoundDefinition music;
    music.sound.Clip = std::make_shared<AudioClip>(
        Recording{AudioDevice::sampleRate, 1, std::vector<std::int16_t>(AudioDevice::sampleRate, 1000)});
    music.sound.Volume = .5f;
    return music;
}

struct SoundTest : testing::Test {
    ~SoundTest() override { SoundDefinition::SetSoundDisabler({}); }
    void Frame(float seconds = .1f) {
        scene.Frame(seconds);
        device.Frame(seconds);
    }

    AudioDevice device{AudioDevice::Output::Silent};
    Scene scene;
    std::shared_ptr<IAudioManager> manager = AudioClientSystemBuilder().Build().audioManager;
    AudioSource& source = scene.Find("[AudioManager]")->Need<AudioSource>();
    SoundDefinition music = MakeMusic();
};

}  // namespace

TEST_F(SoundTest, TheMusicSwitchStopsTheMusicAndStartsItAgain) {
    EXPECT_TRUE(manager->SoundEffectsActive() && manager->MusicActive());
    manager->SetMusic(&music, true);
    Frame(1.5f);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_EQ(source.Volume(), .5f);
    manager->SetMusicActive(false);
    manager->PauseMusic(true);
    manager->PauseMusic(false);
    EXPECT_FALSE(source.IsPlaying());
    manager->SetMusicActive(true);
    EXPECT_TRUE(source.IsPlaying());
    manager->SetMusic(nullptr, true);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_FALSE(source.Clip());
}

TEST_F(SoundTest, PausedMusicGoesOnWhereItWas) {
    manager->SetMusic(&music, true);
    Frame(.4f);
    manager->PauseMusic(true);
    Frame(.4f);
    manager->PauseMusic(false);
    manager->PauseMusic(false);
    Frame(.1f);
    EXPECT_NEAR(source.Seconds(), .5f, .01f);
    const auto fade = Fiber::Run(manager->FadeMusicDown());
    Frame(.15f);
    EXPECT_THAT(source.Volume(), testing::AllOf(testing::Gt(.1f), testing::Lt(.4f)));
    Frame(.2f);
    Frame(.2f);
    EXPECT_EQ(source.Volume(), 0);
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(SoundTest, OnePieceOfMusicBlendsIntoTheNext) {
    const auto loudest = [&] { return std::ranges::max(device.LastFrame().subspan(200)); };
    manager->SetMusic(&music, true);
    Frame();
    Frame();
    const float alone = loudest();
    SoundDefinition quiet = MakeMusic();
    quiet.sound.Volume = 0;
    manager->SetMusic(&quiet, true);
    float before = alone;
    for (int i = 0; i < 8; ++i) {
        Frame();
        EXPECT_THAT(loudest(), testing::AllOf(testing::Gt(0), testing::Lt(before + .001f)));
        before = loudest();
    }
    EXPECT_LT(before, alone / 2);
    for (int i = 0; i < 6; ++i) Frame();
    EXPECT_EQ(loudest(), 0);
    EXPECT_EQ(source.Clip(), quiet.sound.Clip);
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(SoundTest, TheSwitchesAreKeptAndSilenceEffects) {
    manager->SetSoundEffectsActive(false);
    EXPECT_FALSE(music.Play()->IsPlaying());
    manager = AudioClientSystemBuilder().Build().audioManager;
    EXPECT_FALSE(manager->SoundEffectsActive());
    EXPECT_TRUE(manager->MusicActive());
    manager->SetSoundEffectsActive(true);
    EXPECT_TRUE(music.Play()->IsPlaying());
}

namespace {

class Toggle : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>().Message("SetIsOn", &Toggle::SetIsOn); }
    void SetIsOn(bool value) { isOn = value; }
    bool isOn = false;
};

}  // namespace

TEST_F(SoundTest, AllButtonsOfASwitchShowItAndTurnIt) {
    const auto original = SceneObject::MakeTemplate("button");
    original->Add<Toggle>();
    original->Add<MusicButton>().buttonToggle = original.get();
    SceneObject& first = SceneObject::Clone(*original);
    SceneObject& second = SceneObject::Clone(*original);
    EXPECT_TRUE(first.Need<Toggle>().isOn);
    first.Send("ButtonClicked");
    EXPECT_FALSE(manager->MusicActive());
    EXPECT_TRUE(manager->SoundEffectsActive());
    EXPECT_FALSE(first.Need<Toggle>().isOn || second.Need<Toggle>().isOn);
    second.SetActive(false);
    first.Send("ButtonClicked");
    second.SetActive(true);
    EXPECT_TRUE(first.Need<Toggle>().isOn && second.Need<Toggle>().isOn) << "its view was closed meanwhile";
    second.Destroy();
    Frame();
    first.Send("ButtonClicked");
    EXPECT_FALSE(manager->MusicActive() || first.Need<Toggle>().isOn);
}

std::vector<std::int16_t> SamplesOf(const AudioClip& clip) {
    const auto recording = clip.Open();
    std::vector<std::int16_t> samples(static_cast<std::size_t>(recording->Frames() * recording->channels));
    recording->Read(0, samples);
    return samples;
}

// All sounds in the database exist, are audible, aren't clipped, and end softly. Music loops without a jump.
TEST_F(SoundTest, AllSoundsOfTheDatabaseAreFitToBeHeard) {
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    Log::Capture log;
    SoundDatabase& sounds = SoundDatabase::Instance();
    EXPECT_EQ(log.Text(), "");
    std::vector<SoundDefinition*> definitions;
    for (const char* color : {"Red", "Green", "Yellow", "Blue"}) {
        auto* power = sounds.GetPowerSounds(color);
        for (auto* definition : {&power->thanksForCookie, &power->ready, &power->activated, &power->resolve})
            definitions.push_back(definition);
    }
    for (SoundDefinition& definition : sounds.catSadPerColor) definitions.push_back(&definition);
    for (SoundDefinition& definition : sounds.payoffSFX) definitions.push_back(&definition);
    for (const Member& field : TypeOf<SoundDatabase>().fields) {
        if (field.type != &ValueTypeOf<SoundDefinition>()) continue;
        definitions.push_back(static_cast<SoundDefinition*>(field.In(static_cast<void*>(&sounds))));
        EXPECT_TRUE(definitions.back()->sound.Clip) << field.name << " has no clip";
    }
    for (const SoundDefinition* definition : definitions) {
        if (!definition->sound.Clip) continue;
        const std::vector<std::int16_t> samples = SamplesOf(*definition->sound.Clip);
        SCOPED_TRACE(definition->sound.Clip->Name());
        ASSERT_FALSE(samples.empty());
        const int loudest =
            std::abs(*std::ranges::max_element(samples, {}, [](int sample) { return std::abs(sample); }));
        EXPECT_GT(loudest, 2000);
        EXPECT_LT(loudest, 32000);
        const bool isMusic = definition->sound.Clip->Length() > 40;
        const int step = std::abs(samples.front() - samples[samples.size() - 2]);
        if (isMusic) {
            EXPECT_LT(step, 1500);
        } else {
            EXPECT_LT(std::abs(samples.front()), loudest / 6);  // the sound begins more quietly than it goes on
            EXPECT_LT(std::abs(samples.back()), 20);
        }
    }
    EXPECT_TRUE(sounds.GetPayoffSFXMap().contains("PayoffMew"));
    EXPECT_TRUE(sounds.GetPayoffSFXMap().contains("BubblePop"));
}

// The last shot may free many cats at once, and each of them asks for a fanfare. Three balls that are shot together
// land and burn together, and a whole board pops when it falls.
TEST_F(SoundTest, TheSameSoundNeverPlaysOverItself) {
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    SoundDatabase& sounds = SoundDatabase::Instance();
    Frame(10);
    for (SoundDefinition* sound : {&sounds.victoriousMotif, &sounds.kittenReleased, &sounds.shotHits, &sounds.burn,
                                   &sounds.frog, &sounds.bubblePop, &sounds.poppedByPower, &sounds.cookieToPowercat}) {
        EXPECT_TRUE(sound->Play());
        EXPECT_FALSE(sound->Play());
    }
}

TEST_F(SoundTest, VictorySongsTakeTurns) {
    MultiTrackDatabase songs;
    EXPECT_FALSE(songs.GetRandomVictorySong());
    for (int i = 0; i < 3; ++i) songs.victoryMultiTracks.push_back({std::make_shared<MultiTrack>(), 1});
    std::map<MultiTrack*, int> drawn;
    for (int i = 1; i <= 12; ++i) {
        ++drawn[songs.GetRandomVictorySong().get()];
        if (i % 3 == 0) {
            EXPECT_THAT(drawn,
                        testing::AllOf(testing::SizeIs(3), testing::Each(testing::Pair(testing::NotNull(), i / 3))));
        }
    }
}

// The voices of a song stay together, and each is silent until its time has come.
TEST_F(SoundTest, VoicesOfSongsBeginWhenTheSongSays) {
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    const auto& songs = MultiTrackDatabase::Instance();
    ASSERT_FALSE(songs.victoryMultiTracks.empty());
    for (const auto& entry : songs.victoryMultiTracks) {
        const float length = entry.track->backgroundAudio->Length();
        for (const MultiTrack::Voice& voice : entry.track->voices) {
            if (!voice.clip) continue;
            SCOPED_TRACE(voice.clip->Name());
            EXPECT_NEAR(voice.clip->Length(), length, 0.001f);
            const std::vector<std::int16_t> samples = SamplesOf(*voice.clip);
            const auto loudest = [&](float from, float to) {
                int level = 0;
                const auto place = [&](float seconds) {
                    return static_cast<std::size_t>(seconds * AudioDevice::sampleRate) * 2;
                };
                for (std::size_t i = place(from); i < std::min(place(to), samples.size()); ++i)
                    level = std::max(level, std::abs(int{samples[i]}));
                return level;
            };
            EXPECT_GT(loudest(voice.audioStartTime, voice.audioStartTime + 0.3f), 1000);
            if (voice.audioStartTime > 2) {
                // Only the echo of the end is heard, since the song loops.
                EXPECT_LT(loudest(1, voice.audioStartTime - 0.01f), 300);
            }
        }
    }
}

namespace {

struct PlainScreen : IFullScreenOwner {
    Routine ScreenAcquired() override { return {}; }
    void ScreenLost() override {}
};
struct Map : PlainScreen, IMapMusicOwner {};
struct OtherMap : Map {
    SoundDefinition& MapMusic() const override { return SoundDatabase::Instance().eventMapMusic; }
};

}  // namespace

TEST_F(SoundTest, TheMapBringsItsMusicAndOthersLeaveIt) {
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    const auto screens = std::make_shared<FullScreenManager>(nullptr);
    MusicSystemBuilder({screens, manager}).Build();
    const auto show = [&](std::shared_ptr<IFullScreenOwner> owner) {
        Fiber::Run(screens->postChange.InvokeAll(std::make_shared<ChangeInfo>(ChangeInfo{nullptr, owner})));
        Frame();
    };
    show(std::make_shared<PlainScreen>());
    EXPECT_FALSE(source.Clip());
    show(std::make_shared<Map>());
    EXPECT_EQ(source.Clip(), SoundDatabase::Instance().mapMusic.sound.Clip);
    EXPECT_TRUE(source.IsPlaying() && source.Loops());
    show(std::make_shared<PlainScreen>());
    EXPECT_TRUE(source.IsPlaying());
    show(std::make_shared<OtherMap>());
    EXPECT_EQ(source.Clip(), SoundDatabase::Instance().eventMapMusic.sound.Clip);
}
