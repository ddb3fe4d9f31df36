// Asks the player after some levels whether messages may reach him: three times at most, and ever more rarely.
#pragma once

#include "ads/Placements.h"
#include "boot/SystemBuilder.h"
#include "levels/IMainProgression.h"
#include "platform/Configuration.h"
#include "platform/MapNews.h"
#include "platform/PushNotification.h"

struct AskForNotificationSystem {};  // it works by itself
class AskForNotificationSystemBuilder final
    : public SystemBuilder<AskForNotificationSystem, IMainProgression, IConfigurationManager,
                           IPlacementRunnableRegistry, IPushNotification, MapNews> {
public:
    using SystemBuilder::SystemBuilder;
    AskForNotificationSystem Build() override;
};
