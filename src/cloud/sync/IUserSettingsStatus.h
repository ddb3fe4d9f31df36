#pragma once

#include "base/Event.h"

struct CompatibilityStatus {
    bool isSynchronizationEnabled = true;
    std::string requiredApplicationVersion;  // at least; empty while all is well
};

// Whether this version of the game is new enough for the player's settings.
class IUserSettingsStatus {
public:
    virtual ~IUserSettingsStatus() = default;
    virtual CompatibilityStatus GetCompatibilityStatus() const = 0;
    Event<CompatibilityStatus> compatibilityStatusUpdated;
};
