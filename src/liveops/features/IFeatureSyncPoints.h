#pragma once

#include "base/Event.h"

// The moments at which nobody sees what changes: the screen is black between two screens, or between two views.
class IFeatureSyncPoints {
public:
    virtual ~IFeatureSyncPoints() = default;
    Event<> SafeForFeaturesToSync;
};
