#pragma once

#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"
#include "presentation/IAudioManager.h"

struct MusicSystem {};  // it works by itself

class MusicSystemBuilder final : public SystemBuilder<MusicSystem, IFullScreenManager, IAudioManager> {
public:
    using SystemBuilder::SystemBuilder;
    MusicSystem Build() override;
};
