#pragma once

#include "runtime/Routine.h"

class SoundDefinition;

// The player's two switches, for sound effects and for music, and the one piece of music that plays behind everything.
class IAudioManager {
public:
    virtual ~IAudioManager() = default;

    virtual bool SoundEffectsActive() const = 0;
    virtual void SetSoundEffectsActive(bool isActive) = 0;
    virtual bool MusicActive() const = 0;
    virtual void SetMusicActive(bool isActive) = 0;

    virtual Routine FadeMusicDown() = 0;
    // Changes the music; null means silence. If the same music is playing already, it goes on.
    virtual void SetMusic(SoundDefinition* music, bool loop) = 0;
    // Pauses the music or lets it go on. Music that the player has switched off stays off.
    virtual void PauseMusic(bool isPaused) = 0;
};

// Pauses the music while something else with sound covers the game, such as an advertisement.
class IMusicControlProvider {
public:
    virtual ~IMusicControlProvider() = default;
    virtual void PauseMusic() = 0;
    virtual void ResumeMusic() = 0;
};
