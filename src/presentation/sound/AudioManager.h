#pragma once

#include "engine/audio/AudioSource.h"
#include "presentation/IAudioManager.h"

class AudioManager final : public IAudioManager {
public:
    AudioManager();

    bool SoundEffectsActive() const override { return soundEffectsActive; }
    void SetSoundEffectsActive(bool isActive) override;
    bool MusicActive() const override { return musicActive; }
    void SetMusicActive(bool isActive) override;

    Routine FadeMusicDown() override;
    void SetMusic(SoundDefinition* music, bool loop) override;
    void PauseMusic(bool isPaused) override;

private:
    void SwitchesChanged();
    void RefreshMusic();

    bool soundEffectsActive, musicActive;
    Handle<AudioSource> backgroundMusic;
};
