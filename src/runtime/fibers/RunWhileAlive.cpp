/*
 * Runs an action and then waits for the interval, over and over in a pooled fiber, until the
 * owner's handle tests false.
 */
#include "runtime/RunWhileAlive.h"

#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"

namespace {

Routine Repeat(Handle<SceneObject> owner, float interval, std::function<void()> action) {
    while (owner) {
        action();
        co_yield FiberHelper::Wait(interval);
    }
}

}  // namespace

void RunWhileAlive(Handle<SceneObject> owner, float interval, std::function<void()> action) {
    FiberCtrl::Pool().Run(Repeat(owner, interval, std::move(action)));
}
