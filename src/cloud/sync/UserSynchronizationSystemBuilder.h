#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/RequestAuthentication.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/ExternalAccounts.h"
#include "cloud/sync/UserSynchronization.h"

struct UserSynchronizationSystem {
    std::shared_ptr<IUserEvents> userEvents;
    std::shared_ptr<IUserCache> userCache;
    std::shared_ptr<IUserState> userState;
    std::shared_ptr<IUserRegistrator> userRegistrator;
    std::shared_ptr<IUserDeletion> userDeletion;
};
struct UserSynchronizationSystemBuilder final
    : SystemBuilder<UserSynchronizationSystem, RequestFactory, ICloudSynchronizer, IAuthenticationProviderRepository,
                    ContextDecorator, IExternalAccountRepository> {
    UserSynchronizationSystem Build();
};
