#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Errors.h"
#include "engine/scene/Component.h"
#include "runtime/Fiber.h"

// Fibers that are handed out, run and taken back. Most routines run here: `FiberCtrl::Pool().Run(routine)`.
class FiberPool {
public:
    // Runs a routine on a pooled fiber; its first step comes with the pool's next one, or now when asked for.
    void Run(Routine routine, bool stepOneTime = false, Place place = Place::current());
    void Run(std::shared_ptr<IFiberRunnable> runnable, bool stepOneTime = false, Place place = Place::current());

    // Takes a fiber from the pool. Its owner must give it back.
    std::shared_ptr<Fiber> AllocateFiber(FiberBucket bucket = FiberBucket::Pool);
    std::shared_ptr<Fiber> AllocateFiber(Routine routine, FiberBucket bucket = FiberBucket::Update,
                                         Place place = Place::current());
    void ReleaseFiber(std::shared_ptr<Fiber>& fiber);

    void Step();
    std::string ToString() const;
    std::string ToShortString() const;

private:
    std::vector<std::shared_ptr<Fiber>> running, available;
};

// Steps the fibers once a frame: those of the Update list, then the pool. It makes itself when it is first needed.
class FiberCtrl final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    static FiberCtrl& Instance();
    static FiberPool& Pool() { return Instance().pool; }
    static void AddFiber(std::shared_ptr<Fiber> fiber);
    static void ForceUpdate() { Instance().Update(); }
    // Ends every fiber of the Update list. The pool goes on.
    static void TerminateAll();

    std::string ToString() const;
    std::string ToShortString() const;
    void WriteLog() const;

protected:
    void Update() override;
    void Destroyed() override;

private:
    std::vector<std::shared_ptr<Fiber>> fibers;
    FiberPool pool;
};

// What leaves the scheduler when a routine fails: the error, with the place where its fiber was started.
class FiberUnhandledException : public Error {
public:
    FiberUnhandledException(const Fiber& fiber, std::exception_ptr inner);
    std::exception_ptr inner;
};
