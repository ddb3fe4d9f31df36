// Whether the player may be recognised in other apps, so that advertisements suit him. Some systems ask him once; here
// nobody does, and the answer is NotSupported.
#pragma once

#include "base/Event.h"

enum class TrackingAuthorizationStatus : int {
    NotSupported = -1,
    NotDetermined = 0,
    Restricted = 1,
    Denied = 2,
    Authorized = 3
};

class ITrackingStatus {
public:
    virtual ~ITrackingStatus() = default;
    virtual TrackingAuthorizationStatus GetTrackingAuthorizationStatus() const = 0;
    Event<TrackingAuthorizationStatus> onStatusChanged;  // he has answered
};
