#pragma once

#include "boot/SystemBuilder.h"
#include "presentation/IAudioManager.h"

struct AudioClientSystem {
    std::shared_ptr<IAudioManager> audioManager;
    std::shared_ptr<IMusicControlProvider> musicControl;
};

class AudioClientSystemBuilder final : public SystemBuilder<AudioClientSystem> {
public:
    using SystemBuilder::SystemBuilder;
    AudioClientSystem Build() override;
};
