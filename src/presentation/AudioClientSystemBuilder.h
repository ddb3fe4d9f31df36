#pragma once

#include "boot/SystemBuilder.h"
#include "presentation/IAudioManager.h"

struct AudioClientSystem {
    std::shared_ptr<IAudioManager> audioManager;
    std::shared_ptr<IMusicControlProvider> musicControl;
};

struct AudioClientSystemBuilder final : SystemBuilder<AudioClientSystem> {
    AudioClientSystem Build();
};
