// Asks the player after some levels whether the game may call him, until he says yes.
#pragma once

#include "ads/Placements.h"
#include "boot/SystemBuilder.h"
#include "levels/IMainProgression.h"
#include "notifications/DesktopNotices.h"
#include "platform/Configuration.h"
#include "platform/PushNotification.h"

struct AskForNotificationSystem {};  // it works by itself
class AskForNotificationSystemBuilder final
    : public SystemBuilder<AskForNotificationSystem, IMainProgression, IConfigurationManager,
                           IPlacementRunnableRegistry, IPushNotification, IDesktopNotices> {
public:
    using SystemBuilder::SystemBuilder;
    AskForNotificationSystem Build() override;
};
