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
    // Null is silence. The music that plays already plays on.
    virtual void SetMusic(SoundDefinition* music, bool loop) = 0;
    // Music that is switched off stays off.
    virtual void PauseMusic(bool isPaused) = 0;
};

// For who covers the game with a sound of his own, such as an advertisement.
class IMusicControlProvider {
public:
    virtual ~IMusicControlProvider() = default;
    virtual void PauseMusic() = 0;
    virtual void ResumeMusic() = 0;
};
