#include "presentation/sound/AudioManager.h"

#include "boot/BuilderOf.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/SceneObject.h"
#include "presentation/AudioClientSystemBuilder.h"
#include "presentation/sound/AudioButtonController.h"
#include "runtime/FiberAnimation.h"
#include "runtime/SoundDefinition.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr auto soundEffectsKey = "AudioManager_sfx", musicKey = "AudioManager_music";
constexpr float fadeTime = .3f;
constexpr float blendTime = 1.2f, clickTime = .05f;  // from one piece to the next, and to silence

}  // namespace

AudioManager::AudioManager()
    : soundEffectsActive(VantrelPlayerPrefs::GetBool(soundEffectsKey, true)),
      musicActive(VantrelPlayerPrefs::GetBool(musicKey, true)) {
    backgroundMusic = &SceneObject::Create("[AudioManager]").SurviveSceneChanges().Add<AudioSource>();
}

void AudioManager::SetSoundEffectsActive(bool isActive) {
    soundEffectsActive = isActive;
    SwitchesChanged();
}

void AudioManager::SetMusicActive(bool isActive) {
    musicActive = isActive;
    SwitchesChanged();
}

void AudioManager::SwitchesChanged() {
    RefreshMusic();
    VantrelPlayerPrefs::SetBool(soundEffectsKey, soundEffectsActive);
    VantrelPlayerPrefs::SetBool(musicKey, musicActive);
}

void AudioManager::RefreshMusic() {
    if (!backgroundMusic) return;
    if (!musicActive)
        backgroundMusic->Stop();
    else if (!backgroundMusic->IsPlaying())
        backgroundMusic->Play();
}

void AudioManager::SetMusic(SoundDefinition* music, bool loop) {
    if (!backgroundMusic) return;
    const auto* data = music ? music->GetRandomSoundData() : nullptr;
    const auto clip = data ? data->Clip : nullptr;
    if (clip != backgroundMusic->Clip()) backgroundMusic->FadeAway(clip ? blendTime : clickTime);
    backgroundMusic->SetClip(clip);
    backgroundMusic->SetVolume(data ? data->Volume : 0);
    backgroundMusic->SetLoops(data && loop);
    RefreshMusic();
}

void AudioManager::PauseMusic(bool isPaused) {
    if (!backgroundMusic || !musicActive) return;
    if (isPaused)
        backgroundMusic->Pause();
    else if (!backgroundMusic->IsPlaying())
        backgroundMusic->Play();
}

Routine AudioManager::FadeMusicDown() {
    if (!backgroundMusic) co_return;
    co_yield FiberAnimation::Animate(fadeTime,
                                     [music = backgroundMusic, volume = backgroundMusic->Volume()](float progress) {
                                         if (music) music->SetVolume((1 - progress) * volume);
                                     });
}

namespace {

// The manager with the buttons that turn its switches: they live and go together.
struct AudioClient {
    AudioManager manager;
    AudioButtonController<SoundButton> soundButtons{manager, &IAudioManager::SoundEffectsActive,
                                                    &IAudioManager::SetSoundEffectsActive};
    AudioButtonController<MusicButton> musicButtons{manager, &IAudioManager::MusicActive,
                                                    &IAudioManager::SetMusicActive};
};

class MusicControlProvider final : public IMusicControlProvider {
public:
    explicit MusicControlProvider(std::shared_ptr<IAudioManager> manager) : manager(std::move(manager)) {}
    void PauseMusic() override { manager->PauseMusic(true); }
    void ResumeMusic() override { manager->PauseMusic(false); }

private:
    std::shared_ptr<IAudioManager> manager;
};

}  // namespace

AudioClientSystem AudioClientSystemBuilder::Build() {
    const auto client = std::make_shared<AudioClient>();
    // While sound effects are switched off, their sources are still set up, but stay silent.
    SoundDefinition::SetSoundDisabler([client = std::weak_ptr(client)] {
        const auto living = client.lock();
        return living && !living->manager.SoundEffectsActive();
    });
    const std::shared_ptr<IAudioManager> manager(client, &client->manager);
    return {manager, std::make_shared<MusicControlProvider>(manager)};
}
template BuilderInfo BuilderOf<AudioClientSystemBuilder>();
