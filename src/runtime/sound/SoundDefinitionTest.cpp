#include "runtime/SoundDefinition.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/app/Time.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Scene.h"

namespace {

SoundDefinition::SoundData MakeSound(float seconds, float volume) {
    const auto frames = static_cast<std::size_t>(seconds * AudioDevice::sampleRate);
    return {std::make_shared<AudioClip>(Recording{AudioDevice::sampleRate, 1, std::vector<std::int16_t>(frames, 1000)}),
            volume};
}

SoundDefinition MakeDefinition(float volume = 1) {
    SoundDefinition definition;
    definition.sound = MakeSound(1, volume);
    return definition;
}

struct SoundDefinitionTest : testing::Test {
    ~SoundDefinitionTest() override {
        SoundDefinition::mode = SoundDefinition::PitchMode::Multiplier;
        SoundDefinition::SetSoundDisabler({});
    }
    void Frame(float seconds) {
        Time::NextFrame(seconds);
        scene.Step();
        scene.Sweep();
        device.Frame(seconds);
    }

    AudioDevice device{AudioDevice::Output::Silent};
    Scene scene;
};

}  // namespace

TEST_F(SoundDefinitionTest, PlaysOnASourceThatEndsWithTheSound) {
    SoundDefinition definition = MakeDefinition(.5f);
    const auto source = definition.Play(2);
    ASSERT_TRUE(source);
    EXPECT_EQ(source->Volume(), .5f);
    EXPECT_EQ(source->Pitch(), 2);
    Frame(.4f);
    EXPECT_TRUE(source && source->IsPlaying());
    Frame(.2f);
    EXPECT_FALSE(source);

    definition.sound.Loop = true;
    const auto looping = definition.Play();
    for (int i = 0; i < 5; ++i) Frame(.5f);
    EXPECT_TRUE(looping && looping->IsPlaying());

    EXPECT_FALSE(SoundDefinition().Play());
}

TEST_F(SoundDefinitionTest, RisesStepByStepOrAlongAMelody) {
    SoundDefinition definition = MakeDefinition();
    definition.sequentialPitch = .1f;
    const auto playedPitches = [&](int count) {
        std::vector<float> pitches;
        definition.ResetSequential();
        for (int i = 0; i < count; ++i) definition.PlaySequential();
        for (const auto& object : scene.Roots()) pitches.push_back(object->Need<AudioSource>().Pitch());
        scene.Clear();
        scene.Sweep();
        return pitches;
    };
    EXPECT_THAT(playedPitches(3), testing::Pointwise(testing::FloatNear(1e-5f), {1.0f, 1.1f, 1.2f}));
    EXPECT_EQ(definition.SequentialStep(), 3);
    definition.melody = {0, 12, 7};
    const auto pitches = {1.0f, 2.0f, 1.4983f, 1.0f};
    EXPECT_THAT(playedPitches(4), testing::Pointwise(testing::FloatNear(1e-4f), pitches));

    SoundDefinition::mode = SoundDefinition::PitchMode::Tonal;
    EXPECT_THAT(playedPitches(4), testing::Pointwise(testing::FloatNear(1e-4f), pitches));
    EXPECT_NEAR(definition.Play(1.5f)->Pitch(), 1.0293f, 1e-4f);
}

TEST_F(SoundDefinitionTest, LeavesOutWhatComesTooEarly) {
    SoundDefinition definition = MakeDefinition();
    definition.cooldownTime = .5f;
    Frame(10);
    EXPECT_TRUE(definition.Play());
    Frame(.3f);
    EXPECT_FALSE(definition.Play());
    Frame(.3f);
    EXPECT_TRUE(definition.Play());
}

TEST_F(SoundDefinitionTest, CutsThePooledSoundNearestItsEnd) {
    SoundDefinition definition = MakeDefinition();
    definition.sharedPool = true;
    const auto first = definition.Play();
    Frame(.6f);
    const auto second = definition.Play();
    Frame(.2f);
    const auto third = definition.Play();
    Frame(.01f);
    EXPECT_FALSE(first);
    EXPECT_TRUE(second && second->IsPlaying());
    EXPECT_TRUE(third && third->IsPlaying());
}

TEST_F(SoundDefinitionTest, DrawsVariationsByWeight) {
    SoundDefinition definition = MakeDefinition(.5f);
    definition.Additional = {MakeSound(1, .5f)};
    definition.sound.Probability = 0;
    GlobalRandom::Seed(3);
    const auto source = definition.Play();
    EXPECT_EQ(source->Clip(), definition.Additional[0].Clip);
    EXPECT_EQ(source->Volume(), .25f);
}

TEST_F(SoundDefinitionTest, StaysSilentWhileSoundsAreOff) {
    SoundDefinition definition = MakeDefinition();
    SoundDefinition::SetSoundDisabler([] { return true; });
    const auto source = definition.Play();
    Frame(.5f);
    ASSERT_TRUE(source);
    EXPECT_FALSE(source->IsPlaying());
    Frame(.6f);
    EXPECT_FALSE(source);
}
