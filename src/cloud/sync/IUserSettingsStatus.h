#pragma once

#include "base/Event.h"

struct CompatibilityStatus {
    bool isSynchronizationEnabled = true;
    std::string requiredApplicationVersion;  // the oldest version that will do; empty while this one does
};

// Whether this version of the game is new enough for the player's settings.
class IUserSettingsStatus {
public:
    virtual ~IUserSettingsStatus() = default;
    virtual CompatibilityStatus GetCompatibilityStatus() const = 0;
    Event<CompatibilityStatus> compatibilityStatusUpdated;
};
