#pragma once

#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"
#include "presentation/IAudioManager.h"

struct MusicSystem {};  // it works by itself

struct MusicSystemBuilder final : SystemBuilder<MusicSystem, IFullScreenManager, IAudioManager> {
    MusicSystem Build();
};
