#include "runtime/FiberHelper.h"

#include "engine/app/Time.h"
#include "engine/input/Input.h"

namespace {

using Children = std::shared_ptr<std::vector<std::shared_ptr<Fiber>>>;

Children StartAll(std::vector<Routine> routines) {
    auto children = std::make_shared<std::vector<std::shared_ptr<Fiber>>>();
    for (Routine& routine : routines) children->push_back(Fiber::Run(std::move(routine), FiberBucket::Manual));
    return children;
}

OnExit TerminateAll(Children children) {
    return {[children = std::move(children)] {
        for (const auto& child : *children) child->Terminate();
    }};
}

bool IsStopped(FiberHelper::WaitFlag flags) {
    return flags == FiberHelper::WaitFlag::StopOnMouseDown && Input::IsHeld(0);
}

}  // namespace

Routine FiberHelper::RunParallel(std::vector<Routine> routines) {
    const Children children = StartAll(std::move(routines));
    co_yield TerminateAll(children);
    for (bool isAnyAlive = true; isAnyAlive;) {
        isAnyAlive = false;
        for (const auto& child : *children) isAnyAlive |= child->Step();
        co_yield NextFrame{};
    }
}

Routine FiberHelper::RunSerial(std::vector<Routine> routines) {
    const Children children = StartAll(std::move(routines));
    co_yield TerminateAll(children);
    for (const auto& child : *children) {
        while (child->Step()) co_yield NextFrame{};
    }
}

Routine FiberHelper::RunWhile(Routine routine, std::function<bool()> condition) {
    const Children children = StartAll({std::move(routine)});
    co_yield TerminateAll(children);
    while (condition() && children->front()->Step()) co_yield NextFrame{};
}

Routine FiberHelper::RunDelayed(float delay, Callback action) {
    co_yield Wait(delay);
    action();
}

Routine FiberHelper::Wait(float seconds, WaitFlag flags) {
    while (seconds > 0 && !IsStopped(flags)) {
        co_yield NextFrame{};
        seconds -= Time::Delta();
    }
}

Routine FiberHelper::WaitForRealtime(float seconds, WaitFlag flags) {
    const double start = Time::RealTime();
    while (seconds > Time::RealTime() - start && !IsStopped(flags)) co_yield NextFrame{};
}

Routine FiberHelper::WaitForFrames(int frames, WaitFlag flags) {
    for (; frames >= 1 && !IsStopped(flags); --frames) co_yield NextFrame{};
}

Routine FiberHelper::WaitUntil(std::function<bool()> condition) {
    while (!condition()) co_yield NextFrame{};
}
