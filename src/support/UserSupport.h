// The help desk: players write to the people behind the game, are answered, and get back what they have lost.
#pragma once

#include <memory>

#include "runtime/FiberCtrl.h"

namespace UserSupport {

// A screen of the help desk, with everything that happens on it.
class IUIViewController {
public:
    virtual ~IUIViewController() = default;
    virtual Routine Run() = 0;  // ends when the player has left it
    void ShowView() { FiberCtrl::Pool().Run(Run(), true); }
};

class IUserSupportViewControllerFactory {
public:
    virtual ~IUserSupportViewControllerFactory() = default;
    virtual std::shared_ptr<IUIViewController> CreateConversationViewController() = 0;
    // Tells the player on the map of unread letters: first of rewards, then of others.
    virtual std::shared_ptr<IUIViewController> CreatePopupViewController() = 0;
};

}  // namespace UserSupport
