#include "engine/audio/AudioDevice.h"

#include <SDL.h>

#include <cmath>
#include <utility>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/audio/AudioSource.h"

namespace {

AudioDevice* currentDevice = nullptr;

// The sound device calls this on its own thread whenever it needs more samples.
void FillBuffer(void* mixer, Uint8* buffer, int size) {
    static_cast<Mixer*>(mixer)->Mix({reinterpret_cast<float*>(buffer), static_cast<std::size_t>(size) / sizeof(float)});
}

unsigned OpenSpeakers(Mixer& mixer) {
    SDL_AudioSpec wishes{};
    wishes.freq = AudioDevice::sampleRate;
    wishes.format = AUDIO_F32SYS;
    wishes.channels = 2;
    wishes.samples = 512;
    wishes.callback = &FillBuffer;
    wishes.userdata = &mixer;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return 0;
    const unsigned opened = SDL_OpenAudioDevice(nullptr, 0, &wishes, nullptr, 0);
    if (opened) {
        // Any other driver would take the sound card from a service that has ended for a moment.
        SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
        SDL_PauseAudioDevice(opened, 0);
    } else {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    return opened;
}

// SDL ends with them, too: it would stay connected to a sound service that has ended.
void CloseSpeakers(unsigned& speakers) {
    if (!speakers) return;
    SDL_CloseAudioDevice(std::exchange(speakers, 0));
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace

AudioDevice::AudioDevice(Output output) {
    if (currentDevice) Fail("there is a sound device already");
    currentDevice = this;
    if (output == Output::Silent) return;
    speakers = OpenSpeakers(mixer);
    if (!speakers) Log::Warning("there is no sound: {}", SDL_GetError());
}

AudioDevice::~AudioDevice() {
    CloseSpeakers(speakers);
    currentDevice = nullptr;
}

AudioDevice* AudioDevice::Current() { return currentDevice; }

void AudioDevice::Frame(float seconds) {
    {
        const std::scoped_lock held(mixer.lock);
        for (const auto& source : changed) {
            if (source) source->Apply(mixer.voices);
        }
    }
    changed.clear();
    FindLostSpeakers(seconds);
    if (speakers) return;
    samplesDue += seconds * sampleRate;
    const double count = std::floor(samplesDue);
    samplesDue -= count;
    played.resize(2 * static_cast<std::size_t>(count));
    mixer.Mix(played);
}

// The computer's sound service was started anew, or the only headphones were pulled out.
void AudioDevice::FindLostSpeakers(float seconds) {
    constexpr float secondsBetweenSearches = 2;
    if (speakers && SDL_GetAudioDeviceStatus(speakers) == SDL_AUDIO_STOPPED) {
        CloseSpeakers(speakers);
        secondsUntilSearch = 0;
    }
    if (speakers || secondsUntilSearch < 0) return;
    secondsUntilSearch -= seconds;
    if (secondsUntilSearch > 0) return;
    speakers = OpenSpeakers(mixer);
    secondsUntilSearch = speakers ? -1 : secondsBetweenSearches;
}

// The computer's sound can't rest while a program holds it. A silent device stands still with the frames.
void AudioDevice::SetPaused(bool isPaused) {
    if (!isPaused || !speakers) return;  // the next frame finds the speakers again
    CloseSpeakers(speakers);
    secondsUntilSearch = 0;
}
