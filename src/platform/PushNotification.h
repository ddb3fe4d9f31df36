#pragma once

#include <string>

#include "base/GuardedEvent.h"
#include "runtime/Json.h"

// What somebody has sent to this installation of the game.
struct PushNotificationData {
    std::string title, body, launchURL;
    Json additionalData;  // whatever the sender has attached
};

// The service that brings messages from outside. Those that were sent while the game was closed come with its next
// start.
class IPushNotification {
public:
    virtual ~IPushNotification() = default;
    virtual bool IsSupported() const = 0;  // whether there is such a service

    GuardedEvent<const PushNotificationData&> PushNotificationReceived;

    // The id of this installation at the service; empty until the service has told it.
    virtual std::string GetPlayerId() const = 0;
    virtual bool IsRegisteredForNotifications() const = 0;  // whether the player has said yes, here or in the settings
    virtual void RegisterForPush() = 0;                     // asks the player for permission, but only once

    // The player's choice in the settings, or his yes when the game asks.
    virtual void EnableSubscription() = 0;
    virtual void DisableSubscription() = 0;
};

class NoPushNotification : public IPushNotification {
public:
    bool IsSupported() const override { return false; }
    std::string GetPlayerId() const override { return {}; }
    bool IsRegisteredForNotifications() const override { return false; }
    void RegisterForPush() override {}
    void EnableSubscription() override {}
    void DisableSubscription() override {}
};
