#pragma once

#include "base/Event.h"
#include "runtime/Routine.h"

class IFriendsEvents {
public:
    virtual ~IFriendsEvents() = default;
    Event<> friendsAndSettingsSynchronized;  // the cache holds the backend's latest data
};

// For whoever signs the player in and out.
class IFriendsDataDownloader {
public:
    virtual ~IFriendsDataDownloader() = default;
    virtual Routine UpdateFriendDataNow() = 0;
    virtual void ResetData() = 0;  // for the next player, who has other friends
};
