#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "runtime/Fiber.h"

// The fibers of one owner that runs several routines at once, and steps, tests or ends them together. With the bucket
// Update the scheduler steps them, with Manual the owner does.
class FiberRunner {
public:
    explicit FiberRunner(FiberBucket bucket = FiberBucket::Update) : bucket(bucket) {}
    // The Manual runner of a component: it forgets its routines when the component is destroyed.
    explicit FiberRunner(Component& owner);
    FiberRunner(const FiberRunner&) = delete;
    FiberRunner& operator=(const FiberRunner&) = delete;

    void Run(Routine routine, bool stepOnce = false, Place place = Place::current());
    void Step();
    bool IsDone() const;
    void Terminate();

private:
    void Recycle();

    FiberBucket bucket;
    std::vector<std::shared_ptr<Fiber>> fibers, available;
};
