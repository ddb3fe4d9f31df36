#pragma once

#include <memory>

#include "base/Event.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/FriendsCache.h"

class IFriendsEvents {
public:
    virtual ~IFriendsEvents() = default;
    Event<> friendsAndSettingsSynchronized;  // the cache holds what the backend has just told
};

// For whoever signs the player in and out.
class IFriendsDataDownloader {
public:
    virtual ~IFriendsDataDownloader() = default;
    virtual Routine UpdateFriendDataNow() = 0;
    virtual void ResetData() = 0;  // his friends are nobody else's
};

struct FriendsSynchronizationSystem {
    std::shared_ptr<IFriendsCache> friendsCache;
    std::shared_ptr<IFriendsEvents> friendsEvents;
    std::shared_ptr<IFriendsDataDownloader> friendsDataDownloader;
};
class FriendsSynchronizationSystemBuilder final
    : public SystemBuilder<FriendsSynchronizationSystem, RequestFactory, ICloudSynchronizer> {
public:
    using SystemBuilder::SystemBuilder;
    FriendsSynchronizationSystem Build() override;
};
