#pragma once

#include "base/Event.h"
#include "runtime/Routine.h"

class IFriendsEvents {
public:
    virtual ~IFriendsEvents() = default;
    Event<> friendsAndSettingsSynchronized;  // the cache holds what the backend has just told
};

// For whoever signs the player in and out.
class IFriendsDataDownloader {
public:
    virtual ~IFriendsDataDownloader() = default;
    virtual Routine UpdateFriendDataNow() = 0;
    virtual void ResetData() = 0;  // his friends are nobody else's
};
