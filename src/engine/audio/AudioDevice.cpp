#include "engine/audio/AudioDevice.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <cmath>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"

namespace {

AudioDevice* current = nullptr;

// A recording's copy on one device.
struct Buffer {
    explicit Buffer(std::shared_ptr<bool> isDeviceOpen) : isDeviceOpen(std::move(isDeviceOpen)) {
        alGenBuffers(1, &name);
    }
    ~Buffer() {
        if (*isDeviceOpen) alDeleteBuffers(1, &name);
    }
    std::shared_ptr<bool> isDeviceOpen;
    ALuint name = 0;
};

}  // namespace

AudioDevice::AudioDevice(Output output) {
    if (current) Fail("there is a sound device already");
    if (output == Output::Speakers) device = alcOpenDevice(nullptr);
    if (device) {
        const ALCint wishes[] = {ALC_FREQUENCY, sampleRate, ALC_HRTF_SOFT, ALC_FALSE, 0};
        context = alcCreateContext(device, wishes);
    }
    if (!context) {
        if (output == Output::Speakers) Log::Warning("there is no sound: no device can be opened");
        OpenSilent();
    }
    alcMakeContextCurrent(context);
    current = this;
}

void AudioDevice::OpenSilent() {
    if (device) alcCloseDevice(device);
    device = alcLoopbackOpenDeviceSOFT(nullptr);
    const ALCint format[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, sampleRate, 0};
    context = device ? alcCreateContext(device, format) : nullptr;
    if (!context) Fail("no silent sound device can be made");
    isSilent = true;
}

AudioDevice::~AudioDevice() {
    *isOpen = false;
    current = nullptr;
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
}

AudioDevice* AudioDevice::Current() { return current; }
void AudioDevice::HasChanged(AudioSource& source) { changed.emplace_back(&source); }

void AudioDevice::Frame(float seconds) {
    // Each of these calls works on all its sources between two steps of the mixer.
    std::vector<ALuint> moving, starting;
    for (const auto& source : changed) {
        if (source) source->Prepare(moving);
    }
    if (!moving.empty()) alSourcePausev(static_cast<ALsizei>(moving.size()), moving.data());
    for (const auto& source : changed) {
        if (source) source->Apply(starting);
    }
    if (!starting.empty()) alSourcePlayv(static_cast<ALsizei>(starting.size()), starting.data());
    changed.clear();

    if (!isSilent) return;
    samplesDue += seconds * sampleRate;
    const double count = std::floor(samplesDue);
    samplesDue -= count;
    played.resize(2 * static_cast<std::size_t>(count));
    alcRenderSamplesSOFT(device, played.data(), static_cast<ALCsizei>(count));
}

void AudioDevice::SetPaused(bool nowPaused) {
    if (isPaused == nowPaused) return;
    isPaused = nowPaused;
    if (isSilent) return;  // its time stands still with the frames
    if (isPaused)
        alcDevicePauseSOFT(device);
    else
        alcDeviceResumeSOFT(device);
}

unsigned AudioDevice::BufferOf(const Recording& recording) {
    auto buffer = std::static_pointer_cast<Buffer>(recording.uploaded);
    if (!buffer || buffer->isDeviceOpen != isOpen) {
        buffer = std::make_shared<Buffer>(isOpen);
        alBufferData(buffer->name, recording.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16,
                     recording.samples.data(), static_cast<ALsizei>(recording.samples.size() * 2),
                     recording.sampleRate);
        recording.uploaded = buffer;
    }
    return buffer->name;
}
