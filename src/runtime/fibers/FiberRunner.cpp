#include "runtime/FiberRunner.h"

#include <algorithm>

#include "engine/scene/Component.h"

FiberRunner::FiberRunner(Component& owner) : bucket(FiberBucket::Manual) {
    owner.AtEnd([this] {
        for (const auto& fiber : std::exchange(fibers, {})) fiber->Forget();
    });
}

void FiberRunner::Recycle() {
    std::ranges::copy_if(fibers, std::back_inserter(available), &Fiber::IsTerminated);
    std::erase_if(fibers, [](const auto& fiber) { return fiber->IsTerminated(); });
}

void FiberRunner::Run(Routine routine, bool stepOnce, Place place) {
    if (bucket != FiberBucket::Manual) Recycle();
    auto fiber = available.empty() ? std::make_shared<Fiber>(bucket) : available.back();
    if (!available.empty()) available.pop_back();
    fibers.push_back(fiber);
    fiber->Start(std::move(routine), place);
    if (stepOnce) fiber->Step();
}

// A routine may run others in its step. If that cleared fibers away, the next one would miss its own.
void FiberRunner::Step() {
    Recycle();
    for (std::size_t i = 0; i < fibers.size(); ++i) std::shared_ptr<Fiber>(fibers[i])->Step();
}

bool FiberRunner::IsDone() const { return std::ranges::all_of(fibers, &Fiber::IsTerminated); }

void FiberRunner::Terminate() {
    for (std::size_t i = 0; i < fibers.size(); ++i) std::shared_ptr<Fiber>(fibers[i])->Terminate();
    Recycle();
    available.clear();
}
