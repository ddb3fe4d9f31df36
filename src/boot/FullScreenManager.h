#pragma once

#include <memory>
#include <vector>

#include "boot/HookList.h"
#include "runtime/Fiber.h"

// Whoever fills the screen: the map, a level.
class IFullScreenOwner {
public:
    virtual ~IFullScreenOwner() = default;
    virtual Routine ScreenAcquired() = 0;  // builds the screen, unseen
    virtual void ScreenLost() = 0;
    virtual void ScreenReady() {}  // all is visible; most have nothing left to do
};

// How the picture goes away and comes back when the owner changes.
class IFullScreenTransition {
public:
    virtual ~IFullScreenTransition() = default;
    virtual Routine TransitionOut() = 0;
    virtual Routine TransitionIn() = 0;
    virtual void FullyOut() = 0;  // clears what the old owner left
};

struct ChangeInfo {
    std::shared_ptr<IFullScreenOwner> previousOwner, nextOwner;  // either may be none
};

// Keeps the owners of the screen on a stack and leads from one to the next. Other modules take part before, in the
// middle (unseen) and after each change.
class IFullScreenManager {
public:
    virtual ~IFullScreenManager() = default;

    HookList<std::shared_ptr<ChangeInfo>> preChange, midChange, postChange;

    virtual std::shared_ptr<IFullScreenOwner> Top() const = 0;
    virtual Routine Push(std::shared_ptr<IFullScreenOwner> owner) = 0;
    virtual Routine Pop() = 0;
    // Within the call, without transition and hooks: the owner must not wait for later frames.
    virtual void PushInstantly(std::shared_ptr<IFullScreenOwner> owner) = 0;
    virtual void PopInstantly() = 0;
    // As if the player had left and come back.
    virtual Routine ChangeToSameScreen() = 0;
    virtual void ForgetOwners() = 0;  // as the game ends; nobody is told
};

class FullScreenManager final : public IFullScreenManager {
public:
    explicit FullScreenManager(std::shared_ptr<IFullScreenTransition> transition) : transition(std::move(transition)) {}

    std::shared_ptr<IFullScreenOwner> Top() const override { return top; }
    Routine Push(std::shared_ptr<IFullScreenOwner> owner) override;
    Routine Pop() override;
    void PushInstantly(std::shared_ptr<IFullScreenOwner> owner) override;
    void PopInstantly() override;
    Routine ChangeToSameScreen() override { return Change(top); }
    void ForgetOwners() override { stack.clear(), top = nullptr; }

    // Replaces the whole stack by these owners, of which the last one is the top. The first function tells nobody, the
    // second one only the top owner.
    void PrepareStackWithoutNotifications(std::vector<std::shared_ptr<IFullScreenOwner>> owners);
    void PrepareStackImmediately(std::vector<std::shared_ptr<IFullScreenOwner>> owners);

private:
    Routine Change(std::shared_ptr<IFullScreenOwner> owner);
    void ChangeInstantly(std::shared_ptr<IFullScreenOwner> owner);
    void AcquireInstantly();
    std::shared_ptr<IFullScreenOwner> RemoveTop();

    std::shared_ptr<IFullScreenTransition> transition;
    std::vector<std::shared_ptr<IFullScreenOwner>> stack;
    std::shared_ptr<IFullScreenOwner> top;
    Fiber instantFiber{FiberBucket::Manual};
};
