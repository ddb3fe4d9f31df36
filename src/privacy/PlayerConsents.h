// What players are asked before they play. A module registers its question while the game is built; those that are
// pending are asked one after the other, before the first screen, and again on the map, for a newer configuration may
// have made one necessary.
#pragma once

#include <memory>

#include "platform/MapPopupManager.h"
#include "runtime/Routine.h"

class IPlayerConsent {
public:
    virtual ~IPlayerConsent() = default;
    virtual int GetPriority() const = 0;  // the highest is asked first
    virtual bool ShouldShow() const = 0;  // whether it is pending
    virtual Routine Show() = 0;           // asks the player, and ends when he has answered
};

class IPlayerConsentRegistry {
public:
    virtual ~IPlayerConsentRegistry() = default;
    virtual void AddConsent(std::shared_ptr<IPlayerConsent> consent) = 0;
};

class IPlayerConsentsPresenter {
public:
    virtual ~IPlayerConsentsPresenter() = default;
    virtual bool IsAnythingPending() const = 0;
    // Asks the questions that are pending, one after another. Each is checked when its turn comes, because an answer
    // may settle a later question or raise it.
    virtual Routine Show() = 0;
};

std::shared_ptr<IMapPopup> MakePlayerConsentPopup(const std::shared_ptr<IPlayerConsentsPresenter>& presenter);
