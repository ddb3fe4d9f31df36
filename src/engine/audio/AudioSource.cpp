#include "engine/audio/AudioSource.h"

#include <AL/al.h>

#include <cmath>
#include <complex>
#include <numbers>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioDevice.h"
#include "engine/scene/SceneObject.h"

void AudioSource::Describe(Description<AudioSource>& type) {
    type.Extends<Component>()
        .Field("clip", &AudioSource::clip)
        .Field("volume", &AudioSource::volume)
        .Field("pitch", &AudioSource::pitch)
        .Field("loops", &AudioSource::loops);
}

void AudioSource::HasChanged() {
    if (hasChanged || !AudioDevice::Current()) return;
    hasChanged = true;
    AudioDevice::Current()->HasChanged(*this);
}

void AudioSource::SetClip(std::shared_ptr<AudioClip> newClip) {
    if (clip == newClip) return;
    Stop();
    Release();
    recording = nullptr;
    clip = std::move(newClip);
}

void AudioSource::Play() {
    if (!clip || !IsActive() || !AudioDevice::Current()) return;
    if (!recording) recording = clip->Open();
    if (recording->samples.empty()) return;
    if (state != State::Paused) nextFrame = 0;
    state = State::Playing;
    HasChanged();
}

void AudioSource::Pause() {
    if (!IsPlaying()) return;
    state = State::Paused;
    HasChanged();
}

void AudioSource::Stop() {
    if (state == State::Stopped) return;
    state = State::Stopped;
    nextFrame.reset();
    HasChanged();
}

// It was started, and the device has stopped it since.
bool AudioSource::HasEnded() const {
    if (state != State::Playing || nextFrame || !source) return false;
    ALint now = 0;
    alGetSourcei(source, AL_SOURCE_STATE, &now);
    return now == AL_STOPPED;
}

bool AudioSource::IsPlaying() const { return state == State::Playing && !HasEnded(); }

void AudioSource::SetVolume(float newVolume) {
    volume = newVolume;
    HasChanged();
}

void AudioSource::SetPitch(float newPitch) {
    pitch = newPitch;
    HasChanged();
}

void AudioSource::SetLoops(bool newLoops) {
    loops = newLoops;
    HasChanged();
}

int AudioSource::Frame() const {
    if (nextFrame) return *nextFrame;
    if (!source || state == State::Stopped) return 0;
    if (HasEnded()) return recording->Frames();
    ALint frame = 0;
    alGetSourcei(source, AL_SAMPLE_OFFSET, &frame);
    return frame;
}

void AudioSource::SetFrame(int frame) {
    if (state == State::Stopped) return;
    const int frames = recording->Frames();
    if (frame >= frames && !loops) return Stop();
    nextFrame = std::max(0, frame) % frames;
    HasChanged();
}

float AudioSource::Seconds() const {
    return clip ? static_cast<float>(Frame()) / static_cast<float>(clip->SampleRate()) : 0;
}
void AudioSource::SetSeconds(float seconds) {
    if (clip) SetFrame(static_cast<int>(std::lround(seconds * static_cast<float>(clip->SampleRate()))));
}

void AudioSource::Update() {
    if (!secondsToLive) return;
    *secondsToLive -= Time::UnscaledDelta();
    if (*secondsToLive <= 0) Owner().Destroy();
}

void AudioSource::Destroyed() { Release(); }

void AudioSource::Release() {
    if (source && AudioDevice::Current()) alDeleteSources(1, &source);
    source = 0;
}

void AudioSource::Prepare(std::vector<unsigned>& moving) {
    if (source && state == State::Playing && nextFrame) moving.push_back(source);
}

void AudioSource::Apply(std::vector<unsigned>& starting) {
    hasChanged = false;
    if (state == State::Stopped) return Release();
    if (!source) {
        alGetError();
        alGenSources(1, &source);
        if (alGetError() != AL_NO_ERROR) {
            source = 0;
            state = State::Stopped;
            Log::Warning("'{}' stays silent: too many sounds play at once", clip->Name());
            return;
        }
        alSourcei(source, AL_BUFFER, static_cast<ALint>(AudioDevice::Current()->BufferOf(*recording)));
    }
    alSourcef(source, AL_GAIN, std::max(0.0f, volume));
    alSourcef(source, AL_PITCH, std::max(0.01f, pitch));
    alSourcei(source, AL_LOOPING, loops);
    if (nextFrame) alSourcei(source, AL_SAMPLE_OFFSET, *nextFrame);
    nextFrame.reset();

    ALint now = 0;
    alGetSourcei(source, AL_SOURCE_STATE, &now);
    if (state == State::Paused)
        alSourcePause(source);
    else if (now != AL_PLAYING)
        starting.push_back(source);
}

void AudioSource::ReadOutput(std::span<float> samples) const {
    std::ranges::fill(samples, 0.0f);
    if (IsPlaying()) recording->ReadBefore(Frame(), samples);
}

void AudioSource::ReadSpectrum(std::span<float> levels) const {
    std::vector<float> samples(2 * levels.size());
    ReadOutput(samples);
    std::vector<std::complex<float>> circle(samples.size());
    for (std::size_t i = 0; i < circle.size(); ++i)
        circle[i] =
            std::polar(1.0f, 2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(circle.size()));
    for (std::size_t bin = 0; bin < levels.size(); ++bin) {
        std::complex<float> sum = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) sum += samples[i] * circle[bin * i % circle.size()];
        levels[bin] = std::abs(sum) * 2 / static_cast<float>(samples.size());
    }
}
