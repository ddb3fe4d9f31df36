#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Description.h"
#include "engine/scene/Handle.h"
#include "runtime/Random.h"

class AudioClip;
class AudioSource;

// A sound as authors describe it: a clip, perhaps with variations, and how it is played. Data assets and components
// embed it. One without a clip is silence: playing it does nothing.
class SoundDefinition {
public:
    struct SoundData {
        static void Describe(Description<SoundData>& type);
        std::shared_ptr<AudioClip> Clip;
        float Volume = 1;
        float Probability = 1;  // the weight of this variation
        bool Loop = false;      // a looping sound plays until its source is stopped or destroyed
    };
    enum class PitchMode : int { Multiplier = 0, Tonal = 1 };

    static void Describe(Description<SoundDefinition>& type);

    SoundData sound;
    std::vector<SoundData> Additional;  // variations; their volume is multiplied by that of `sound`
    float cooldownTime = 0;             // seconds between two plays; what comes too early is left out
    float pitchVariance = 0;            // each play is that much higher or lower at most
    float pitchForAllVariations = 1;
    bool sharedPool = false;    // plays on one of the few sources that all such sounds share
    float sequentialPitch = 0;  // by how much each step of PlaySequential is higher
    std::vector<int> melody;    // or the semitones of its steps, from the beginning again after the last

    // Plays the sound, and returns its source, which is destroyed when the sound ends. The handle is empty when nothing
    // was played.
    Handle<AudioSource> Play(float pitch = 1, bool forceLoop = false);

    // A run of sounds: each one a step higher than the last. It begins anew after a reset.
    void PlaySequential() { PlaySequential(sequentialStep); }
    void PlaySequential(int step);
    void ResetSequential() { sequentialStep = 0; }
    int SequentialStep() const { return sequentialStep; }

    // The main sound or one of its variations; null when there is no clip.
    const SoundData* GetRandomSoundData();
    bool ReferencesAudioClip(const AudioClip& clip) const;

    // A pitch of 1 is the clip's own, and each 1 above it a semitone.
    static float FromTonalPitch(float tonalPitch);

    // Sets a function that mutes all definitions. While it returns true, their sources are set up but stay silent.
    static void SetSoundDisabler(std::function<bool()> disabler);
    static inline PitchMode mode = PitchMode::Multiplier;

private:
    float PitchOfStep(int step) const;

    int sequentialStep = 0;
    double lastPlayed = 0;
    Lottery<int> lottery;  // 0 is the main sound
};
