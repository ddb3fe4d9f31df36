#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/scene/Component.h"

class AudioClip;
struct Voice;

// Plays one clip at a time. It is silent until it is told to play, and falls silent with its object. All sounds are
// flat: where the object is makes no difference.
class AudioSource : public Component {
public:
    static void Describe(Description<AudioSource>& type);

    // Another clip stops the source; the same one plays on.
    const std::shared_ptr<AudioClip>& Clip() const { return clip; }
    void SetClip(std::shared_ptr<AudioClip> clip);
    // What is heard now falls silent within so many seconds, while the source is free for another clip.
    void FadeAway(float seconds);

    // Play goes on where the source was paused, and otherwise begins at the beginning.
    void Play();
    void Pause();
    void Stop();
    bool IsPlaying() const;  // neither paused nor at its end

    float Volume() const { return volume; }
    void SetVolume(float volume);
    float Pitch() const { return pitch; }  // a factor of the speed
    void SetPitch(float pitch);
    bool Loops() const { return loops; }
    void SetLoops(bool loops);

    // The place in the clip that is played now. Setting one beyond the end stops the source, or, when it loops, goes on
    // in the next round.
    int Frame() const;
    void SetFrame(int frame);
    float Seconds() const;
    void SetSeconds(float seconds);

    // Destroys the object after so many seconds of real time.
    void DestroyObjectAfter(float seconds) { secondsToLive = seconds; }

    // What the first channel played last, whatever the volume: the newest samples, and how loud each of the frequencies
    // is. A full sine on one of them gives 1. There are as many as the span is long, a power of two, spread evenly up
    // to half the sample rate.
    void ReadOutput(std::span<float> samples) const;
    void ReadSpectrum(std::span<float> levels) const;

protected:
    void Update() override;
    void Disabled() override { Stop(); }
    void Destroyed() override;

private:
    friend class AudioDevice;
    enum class State { Stopped, Paused, Playing };

    void HasChanged();
    bool HasEnded() const;
    // At the end of a frame, while the mixer waits: these are the voices that it plays.
    void Apply(std::vector<std::shared_ptr<Voice>>& playing);
    void Release();

    std::shared_ptr<AudioClip> clip;
    std::shared_ptr<Voice> voice;  // from the first play on; the mixer's too
    float volume = 1, pitch = 1;
    bool loops = false;
    State state = State::Stopped;
    std::optional<int> nextFrame;  // where it goes at the end of this frame
    std::optional<float> secondsToLive;
    bool hasChanged = false;
};
