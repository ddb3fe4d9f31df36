#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"
#include "platform/GameSessions.h"
#include "platform/MapNews.h"
#include "platform/MapPopupManager.h"

struct MapPopupsSystem {
    std::shared_ptr<IMapPopupManager> mapPopupManager;
    std::shared_ptr<MapNews> mapNews;
};
struct MapPopupsSystemBuilder final : SystemBuilder<MapPopupsSystem, IGameSessionManager, IConfigurationManager> {
    MapPopupsSystem Build();
};
