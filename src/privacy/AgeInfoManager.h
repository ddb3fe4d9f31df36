// Where the law wants it, players accept the terms before they play, and say how old they are. AgeInfoConfig names the
// countries. Who has accepted isn't asked again on this device.
#pragma once

#include "base/Event.h"

class IAgeInfoManager {
public:
    virtual ~IAgeInfoManager() = default;
    Event<> onConsentViewShown, onConsentViewClosed;  // the second one is raised only when the player has accepted
};
