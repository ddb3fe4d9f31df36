#pragma once

#include "base/Event.h"

// Raised when nobody sees what changes, because the screen is black between two screens or two views.
class IFeatureSyncPoints {
public:
    virtual ~IFeatureSyncPoints() = default;
    Event<> SafeForFeaturesToSync;
};
