#pragma once

#include <memory>

#include "accounts/SocialAccount.h"
#include "accounts/SocialGraph.h"
#include "accounts/SocialNetwork.h"
#include "analytics/ExternalAnalytics.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/ExternalAccounts.h"
#include "platform/TrackingStatus.h"
#include "ui/Dialogs.h"

struct FacebookSynchronizationSystem {
    std::shared_ptr<IFacebookCache> cache;
    std::shared_ptr<IFacebookSynchronizerEvents> events;
    std::shared_ptr<IFriendsUpdater> friendsUpdater;
};
struct FacebookSynchronizationSystemBuilder final
    : SystemBuilder<FacebookSynchronizationSystem, ISocialGraph, ISocialNetwork, ISpinnerViewController,
                    IBasicDialogViewController, IExternalAccountRegistry, ICloudSynchronizer, IConstantsProvider,
                    IExternalAnalytics, ITrackingStatus> {
    FacebookSynchronizationSystem Build();
};
