#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/FriendsCache.h"
#include "cloud/sync/FriendsSynchronization.h"

struct FriendsSynchronizationSystem {
    std::shared_ptr<IFriendsCache> friendsCache;
    std::shared_ptr<IFriendsEvents> friendsEvents;
    std::shared_ptr<IFriendsDataDownloader> friendsDataDownloader;
};
struct FriendsSynchronizationSystemBuilder final
    : SystemBuilder<FriendsSynchronizationSystem, RequestFactory, ICloudSynchronizer> {
    FriendsSynchronizationSystem Build();
};
