#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/RequestAuthentication.h"
#include "cloud/sync/CloudSynchronizable.h"

struct CloudSynchronizableSystem {
    std::shared_ptr<ICloudSynchronizer> cloudSynchronizer;
    std::shared_ptr<ICloudSynchronizableDataDistributor> cloudSynchronizableDataDistributor;
    std::shared_ptr<ISynchronizationEvents> synchronizationEvents;
};
struct CloudSynchronizableSystemBuilder final
    : SystemBuilder<CloudSynchronizableSystem, IAuthenticationProviderRepository> {
    CloudSynchronizableSystem Build();
};
