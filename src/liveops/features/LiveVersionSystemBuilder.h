#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "levels/IMainProgression.h"
#include "liveops/features/LiveVersion.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"
#include "platform/StoreLauncher.h"
#include "platform/SystemInfo.h"

struct LiveVersionSystem {
    std::shared_ptr<ILiveVersionManager> liveVersionManager;
};
struct LiveVersionSystemBuilder final
    : SystemBuilder<LiveVersionSystem, IConfigurationManager, IMainLevels, ISystemInfo, IStoreLauncher,
                    IApplicationLifeCycleEvents, IMapPopupManager> {
    LiveVersionSystem Build();
};
