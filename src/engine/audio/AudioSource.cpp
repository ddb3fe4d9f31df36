#include "engine/audio/AudioSource.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/FFT.h"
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
    AudioDevice::Current()->changed.emplace_back(this);
}

void AudioSource::SetClip(std::shared_ptr<AudioClip> newClip) {
    if (clip == newClip) return;
    Stop();
    Release();
    clip = std::move(newClip);
}

void AudioSource::FadeAway(float seconds) {
    if (IsPlaying()) {
        const std::scoped_lock held(AudioDevice::Current()->mixer.lock);
        voice->loops = loops;
        voice->volumeLoss = std::max(.001f, voice->volume) / seconds;
        voice = nullptr;
    }
    SetClip(nullptr);
}

void AudioSource::Play() {
    if (!clip || !IsActive() || !AudioDevice::Current()) return;
    if (clip->Frames() == 0) return;
    if (!voice) {
        voice = std::make_shared<Voice>();
        voice->recording = clip->Open();
    }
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

bool AudioSource::HasEnded() const {
    if (state != State::Playing || nextFrame || !AudioDevice::Current()) return false;
    const std::scoped_lock held(AudioDevice::Current()->mixer.lock);
    return voice->hasEnded;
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
    if (state == State::Stopped || !AudioDevice::Current()) return 0;
    const std::scoped_lock held(AudioDevice::Current()->mixer.lock);
    return voice->hasEnded ? clip->Frames() : static_cast<int>(voice->frame);
}

void AudioSource::SetFrame(int frame) {
    if (state == State::Stopped) return;
    const int frames = clip->Frames();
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
    if (voice && AudioDevice::Current()) {
        const std::scoped_lock held(AudioDevice::Current()->mixer.lock);
        voice->isLeaving = true;
    }
    voice = nullptr;
}

void AudioSource::Apply(std::vector<std::shared_ptr<Voice>>& playing) {
    hasChanged = false;
    if (!voice) return;
    voice->volume = volume;
    voice->pitch = pitch;
    voice->loops = loops;
    if (nextFrame) voice->GoTo(*nextFrame);
    nextFrame.reset();

    voice->isLeaving = state != State::Playing;
    const bool isPresent = std::ranges::find(playing, voice) != playing.end();
    if (!voice->isLeaving && !voice->hasEnded && !isPresent) playing.push_back(voice);
}

void AudioSource::ReadOutput(std::span<float> samples) const {
    std::ranges::fill(samples, 0.0f);
    if (!IsPlaying()) return;
    const auto& recording = clip->Open();
    const auto channels = static_cast<std::size_t>(recording->channels);
    std::vector<std::int16_t> last(samples.size() * channels);
    recording->Read(Frame() - static_cast<int>(samples.size()), last);
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = static_cast<float>(last[i * channels]) / 32768;
}

void AudioSource::ReadSpectrum(std::span<float> levels) const {
    std::vector<float> samples(2 * levels.size());
    ReadOutput(samples);
    std::vector<ComplexNumber> spectrum(samples.begin(), samples.end());
    FFT::Process(spectrum, true);
    for (std::size_t bin = 0; bin < levels.size(); ++bin)
        levels[bin] = std::abs(spectrum[bin]) / static_cast<float>(levels.size());
}
