#include "runtime/SoundDefinition.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/app/Time.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/SceneObject.h"

namespace {

std::function<bool()> isDisabled;

constexpr std::size_t largestPool = 2;
std::vector<Handle<AudioSource>> pool;

AudioSource& MakeSource(std::string name, std::optional<float> secondsToLive) {
    AudioSource& source = SceneObject::Create(std::move(name)).Add<AudioSource>();
    if (secondsToLive) source.DestroyObjectAfter(*secondsToLive);
    return source;
}

// Finds a source for a shared sound. When the pool is full, the sound that is nearest to its end is stopped.
AudioSource& TakeFromPool(const AudioClip& clip) {
    std::erase_if(pool, [](const auto& source) { return !source || !source->Clip(); });
    if (pool.size() >= largestPool) {
        const auto progress = [](const Handle<AudioSource>& source) {
            return source->Seconds() / std::max(source->Clip()->Length(), 1e-6f);
        };
        const auto furthest = std::ranges::max_element(pool, {}, progress);
        (*furthest)->Stop();
        (*furthest)->Owner().Destroy();
        pool.erase(furthest);
    }
    AudioSource& source = MakeSource("PooledSound", clip.Length());
    pool.emplace_back(&source);
    return source;
}

}  // namespace

void SoundDefinition::SoundData::Describe(Description<SoundData>& type) {
    type.Field("Clip", &SoundData::Clip)
        .Field("Volume", &SoundData::Volume)
        .Field("Probability", &SoundData::Probability)
        .Field("Loop", &SoundData::Loop);
}

void SoundDefinition::Describe(Description<SoundDefinition>& type) {
    type.Field("sound", &SoundDefinition::sound)
        .Field("Additional", &SoundDefinition::Additional)
        .Field("cooldownTime", &SoundDefinition::cooldownTime)
        .Field("pitchVariance", &SoundDefinition::pitchVariance)
        .Field("pitchForAllVariations", &SoundDefinition::pitchForAllVariations)
        .Field("sharedPool", &SoundDefinition::sharedPool)
        .Field("sequentialPitch", &SoundDefinition::sequentialPitch)
        .Field("melody", &SoundDefinition::melody);
}

void SoundDefinition::SetSoundDisabler(std::function<bool()> disabler) { isDisabled = std::move(disabler); }

float SoundDefinition::FromTonalPitch(float tonalPitch) { return std::pow(1.0594631f, tonalPitch - 1); }

const SoundDefinition::SoundData* SoundDefinition::GetRandomSoundData() {
    const SoundData* drawn = &sound;
    if (!Additional.empty()) {
        if (lottery.Count() == 0) {
            lottery.Add(sound.Probability, 0);
            for (std::size_t i = 0; i < Additional.size(); ++i)
                lottery.Add(Additional[i].Probability, static_cast<int>(i) + 1);
        }
        const int index = lottery.PickRandomItem();
        if (index > 0) drawn = &Additional[static_cast<std::size_t>(index) - 1];
    }
    return drawn->Clip ? drawn : nullptr;
}

bool SoundDefinition::ReferencesAudioClip(const AudioClip& clip) const {
    return sound.Clip.get() == &clip ||
           std::ranges::any_of(Additional, [&](const SoundData& data) { return data.Clip.get() == &clip; });
}

Handle<AudioSource> SoundDefinition::Play(float pitch, bool forceLoop) {
    const SoundData* data = GetRandomSoundData();
    if (!data || !AudioDevice::Current()) return {};
    if (cooldownTime > 0) {
        const double now = Time::Now();
        if (now >= lastPlayed && now - lastPlayed < cooldownTime) return {};
        lastPlayed = now;
    }
    if (pitchVariance > 0) pitch *= GlobalRandom::Range(1 - pitchVariance, 1 + pitchVariance);
    pitch *= pitchForAllVariations;
    if (mode == PitchMode::Tonal) pitch = FromTonalPitch(pitch);

    const auto secondsToLive = data->Loop ? std::nullopt : std::optional(data->Clip->Length() / pitch);
    AudioSource& source = sharedPool ? TakeFromPool(*data->Clip) : MakeSource(data->Clip->Name(), secondsToLive);
    source.SetClip(data->Clip);
    source.SetVolume(data == &sound ? data->Volume : data->Volume * sound.Volume);
    source.SetPitch(pitch);
    source.SetLoops(forceLoop || data->Loop);
    if (!isDisabled || !isDisabled()) source.Play();
    return &source;
}

float SoundDefinition::PitchOfStep(int step) const {
    if (melody.empty()) return 1 + sequentialPitch * static_cast<float>(step);
    const int count = static_cast<int>(melody.size());
    const float tonalPitch = 1 + static_cast<float>(melody[static_cast<std::size_t>((step % count + count) % count)]);
    return mode == PitchMode::Tonal ? tonalPitch : FromTonalPitch(tonalPitch);
}

void SoundDefinition::PlaySequential(int step) {
    Play(PitchOfStep(step));
    sequentialStep = step + 1;
}
