#pragma once

#include <array>

#include "engine/audio/AudioSource.h"

// The base of what moves with the loudness of its own sound. While the player has all sound off it moves all the same,
// to a level that is made up.
class AudioAnalyser : public Component {
public:
    // Follows a level. After it has crossed a threshold it holds still for a moment, so that a mouth doesn't flicker.
    struct SmoothingValue {
        float responsiveness, adaptiveResponse;  // how fast it follows, and how much faster for each unit of distance
        float coolDownThreshold, coolDownTime;
        float value = 0, timer = 0;
        void Feed(float input, float seconds);
    };

    static void Describe(Description<AudioAnalyser>& type);

    void StartSinging(bool looping);
    void StopSinging();
    AudioSource& Source() const { return *source; }

protected:
    void Created() override;
    void Update() override { UpdateAudioAnalysis(); }

    virtual void SingingStarted() {}
    virtual void SingingStopped() {}
    virtual void SingingUpdated(float) {}  // 0 to 1; a made up level lies between -0.8 and 0.8
    virtual bool IsAudioEnabled() const { return true; }
    void UpdateAudioAnalysis();

private:
    float GetLevelUsingSpectrum() const;
    float MadeUpLevel() const;

    int lowFFTBand = 0, highFFTBand = 64;  // the part of the spectrum that counts; the second one doesn't
    bool isPlaying = false;
    double timeStarted = 0;
    float noSoundPhase = 0;
    Handle<AudioSource> source;
};
