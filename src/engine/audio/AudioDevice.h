#pragma once

#include <span>
#include <vector>

#include "engine/audio/Mixer.h"
#include "engine/scene/Handle.h"

class AudioSource;

// The sound output of the running program, on which all sources are mixed. What is started, moved and changed within a
// frame is heard together from the frame's end on.
class AudioDevice {
public:
    // A silent one plays as the frames go on, so that every run is the same. It also stands in where there are no
    // speakers.
    enum class Output { Speakers, Silent };

    explicit AudioDevice(Output output);
    ~AudioDevice();
    AudioDevice(const AudioDevice&) = delete;
    AudioDevice& operator=(const AudioDevice&) = delete;

    static AudioDevice* Current();  // null when there is none

    // At the end of each frame. Also looks for the speakers again when they have vanished.
    void Frame(float seconds);
    // Pauses all sounds while the game is in the background. They go on where they were.
    void SetPaused(bool isPaused);

    // What a silent device would have played in the last frame: left and right take turns.
    std::span<const float> LastFrame() const { return played; }
    static constexpr int sampleRate = 44100;

private:
    friend class AudioSource;

    void FindLostSpeakers(float seconds);

    Mixer mixer{sampleRate};
    unsigned speakers = 0;          // 0: silent
    float secondsUntilSearch = -1;  // for new speakers, since the old ones are gone; below 0: none is planned
    double samplesDue = 0;
    std::vector<float> played;
    std::vector<Handle<AudioSource>> changed;
};
