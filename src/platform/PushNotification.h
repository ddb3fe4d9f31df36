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
    virtual bool IsSupported() const = 0;  // there is such a service

    GuardedEvent<const PushNotificationData&> PushNotificationReceived;

    virtual std::string GetPlayerId() const = 0;  // by which it finds this installation; empty until it has told
    virtual bool IsRegisteredForNotifications() const = 0;
    virtual void RegisterForPush() = 0;  // once: whoever has been asked isn't asked again

    // The player's choice in the settings.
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
