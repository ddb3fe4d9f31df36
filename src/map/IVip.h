#pragma once

#include "base/Event.h"

// Players who get a gift each day. The map asks the one that is registered in the ManagerRepository.
class IVip {
public:
    virtual ~IVip() = default;
    Event<> BonusClaimed;

    virtual bool UserIsVip() const = 0;
    virtual bool IsBonusPending() const = 0;
    virtual void ShowProgram() = 0;  // shows the player's gifts, or how to become a VIP
};
