#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/Leaderboards.h"
#include "cloud/sync/PresentPlayer.h"

struct PuzzleCloudSystem {
    std::shared_ptr<ILeaderboards> leaderboards;
};
struct PuzzleCloudSystemBuilder final
    : SystemBuilder<PuzzleCloudSystem, IAccount, RequestFactory, PresentPlayer, ICloudSynchronizer> {
    PuzzleCloudSystem Build();
};
