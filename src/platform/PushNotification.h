#pragma once

#include <string>

// The service that brings messages while the game is closed.
class IPushNotification {
public:
    virtual ~IPushNotification() = default;
    virtual std::string GetPlayerId() const = 0;  // by which it finds this installation; empty until it has told
};

class NoPushNotification final : public IPushNotification {
public:
    std::string GetPlayerId() const override { return {}; }
};
