// Asks the player after some levels whether the game may send him messages, until he says yes.
#pragma once

#include "ads/Placements.h"
#include "boot/SystemBuilder.h"
#include "levels/IMainProgression.h"
#include "platform/Configuration.h"
#include "platform/LocalNotifications.h"
#include "platform/MapNews.h"
#include "platform/PushNotification.h"

struct AskForNotificationSystem {};  // it works by itself
struct AskForNotificationSystemBuilder final
    : SystemBuilder<AskForNotificationSystem, IMainProgression, IConfigurationManager, IPlacementRunnableRegistry,
                    IPushNotification, LocalNotifications::IScheduler, MapNews> {
    AskForNotificationSystem Build();
};
