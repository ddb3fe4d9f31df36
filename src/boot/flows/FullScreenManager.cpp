/*
 * Hands the screen from one owner to another, either behind a transition with hooks or instantly.
 * The stack holds the owners and top is the one that has the screen now; top changes only once the
 * old owner has lost it, so during a change the two can differ. Both ways tell the old owner
 * before the new one acquires.
 */
#include "boot/FullScreenManager.h"

Routine FullScreenManager::Push(std::shared_ptr<IFullScreenOwner> owner) {
    stack.push_back(owner);
    co_yield Change(owner);
}

Routine FullScreenManager::Pop() {
    // RemoveTop leaves top as it is, so Change can still tell that owner that the screen is lost.
    // After the last owner there is no new one, yet the transition still runs.
    if (top) co_yield Change(RemoveTop());
}

// Gives the owner that is the top afterwards.
std::shared_ptr<IFullScreenOwner> FullScreenManager::RemoveTop() {
    std::erase(stack, top);
    return stack.empty() ? nullptr : stack.back();
}

Routine FullScreenManager::Change(std::shared_ptr<IFullScreenOwner> owner) {
    // Noted before top changes, so the later hooks still learn who had the screen.
    const auto info = std::make_shared<ChangeInfo>(top, owner);
    co_yield preChange.InvokeAll(info);
    co_yield transition->TransitionOut();
    if (top) {
        top->ScreenLost();
        if (top == owner) co_yield NextFrame{};
    }
    transition->FullyOut();
    top = owner;
    co_yield midChange.InvokeAll(info);
    if (top) co_yield top->ScreenAcquired();
    co_yield transition->TransitionIn();
    co_yield postChange.InvokeAll(info);
    if (top) top->ScreenReady();
}

void FullScreenManager::PushInstantly(std::shared_ptr<IFullScreenOwner> owner) {
    stack.push_back(owner);
    ChangeInstantly(std::move(owner));
}

void FullScreenManager::PopInstantly() {
    if (top) ChangeInstantly(RemoveTop());
}

void FullScreenManager::ChangeInstantly(std::shared_ptr<IFullScreenOwner> owner) {
    if (top) top->ScreenLost();
    transition->FullyOut();
    top = std::move(owner);
    AcquireInstantly();
}

void FullScreenManager::AcquireInstantly() {
    if (!top) return;
    instantFiber.Start(top->ScreenAcquired());
    // Runs the routine to its end within this call, so it must be able to finish by being stepped
    // alone.
    instantFiber.StepUntilTerminated();
    top->ScreenReady();
}

void FullScreenManager::PrepareStackWithoutNotifications(std::vector<std::shared_ptr<IFullScreenOwner>> owners) {
    // back() of an empty vector is undefined, so an empty list is refused first.
    if (owners.empty()) Fail("a stack of screens needs at least one owner");
    stack = std::move(owners);
    top = stack.back();
}

void FullScreenManager::PrepareStackImmediately(std::vector<std::shared_ptr<IFullScreenOwner>> owners) {
    PrepareStackWithoutNotifications(std::move(owners));
    AcquireInstantly();
}
