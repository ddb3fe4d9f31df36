#include "presentation/AudioAnalyser.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/app/Time.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Random.h"

void AudioAnalyser::SmoothingValue::Feed(float input, float seconds) {
    if (timer > 0) {
        timer -= seconds;
        return;
    }
    const bool isRising = input >= coolDownThreshold && value < coolDownThreshold;
    const bool isFalling = input <= coolDownThreshold && value > coolDownThreshold;
    if (isRising || isFalling) timer = coolDownTime;
    const float way = input - value;
    value += way * std::clamp(seconds * (responsiveness + adaptiveResponse * std::abs(way)), 0.0f, 1.0f);
}

void AudioAnalyser::Describe(Description<AudioAnalyser>& type) {
    type.Extends<Component>()
        .Field("lowFFTBand", &AudioAnalyser::lowFFTBand)
        .Field("highFFTBand", &AudioAnalyser::highFFTBand);
}

void AudioAnalyser::Created() {
    source = Get<AudioSource>();
    if (!source) source = &Owner().Add<AudioSource>();
    noSoundPhase = GlobalRandom::Value() * 2 * std::numbers::pi_v<float>;
}

void AudioAnalyser::StartSinging(bool looping) {
    isPlaying = true;
    SingingStarted();
    source->SetLoops(looping);
    if (IsAudioEnabled()) source->Play();
    timeStarted = Time::Now();
}

void AudioAnalyser::StopSinging() {
    isPlaying = false;
    source->Stop();
    SingingStopped();
}

void AudioAnalyser::UpdateAudioAnalysis() {
    if (IsAudioEnabled() && !source->IsPlaying()) {
        if (isPlaying) StopSinging();  // the song has ended, since it doesn't loop
        return;
    }
    // A changed pitch makes the voice faster or slower. So its place is set in each frame, which keeps it together with
    // the song.
    if (std::abs(source->Pitch() - 1) > 1e-5f && source->Clip()) source->SetSeconds(Time::Now() - timeStarted);
    SingingUpdated(IsAudioEnabled() ? GetLevelUsingSpectrum() : MadeUpLevel());
}

float AudioAnalyser::GetLevelUsingSpectrum() const {
    std::array<float, 64> levels;
    source->ReadSpectrum(levels);
    const int low = std::clamp(lowFFTBand, 0, 64), high = std::clamp(highFFTBand, low, 64);
    if (low == high) return 0;
    float sum = 0;
    for (int band = low; band < high; ++band) sum += levels[static_cast<std::size_t>(band)];
    return std::clamp(sum / static_cast<float>(high - low) * 10, 0.0f, 1.0f);
}

float AudioAnalyser::MadeUpLevel() const {
    const auto part = [this](float phase, float frequency) {
        return std::sin(noSoundPhase + Time::Now() * frequency + phase);
    };
    return (part(0, 7) + 2 * part(1, 13) + part(2, 20)) / 5;
}
