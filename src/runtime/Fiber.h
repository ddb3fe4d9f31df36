#pragma once

#include <memory>
#include <source_location>
#include <string>
#include <vector>

#include "runtime/Routine.h"

class Component;

// Who steps a fiber: its owner, or the scheduler once a frame, in its list or in its pool.
enum class FiberBucket : int { Manual = 0, Update = 1, Pool = 2 };

// Where a fiber is started, for reports. Written by the compiler at the call; nobody passes it.
using Place = std::source_location;

Routine RunRunnable(std::shared_ptr<IFiberRunnable> runnable);

class IFiber {
public:
    virtual ~IFiber() = default;
    virtual void Start(Routine routine, Place place = Place::current()) = 0;
    virtual void Terminate() = 0;
    virtual bool Step() = 0;
    virtual bool IsTerminated() const = 0;
};

// A stack of nested routines, advanced one step at a time on the main thread. Fibers of the buckets Update and Pool
// live in a shared_ptr and run on when their owner lets go of them; a Manual fiber is a plain member of its owner.
class Fiber final : public IFiber, public std::enable_shared_from_this<Fiber> {
public:
    explicit Fiber(FiberBucket bucket = FiberBucket::Update) : bucket(bucket) {}
    // The Manual fiber of a component: it forgets its routine, without calling handlers, when the component is
    // destroyed.
    explicit Fiber(Component& owner);
    // The same with the bucket Update: `std::shared_ptr<Fiber> fiber = Fiber::Of(*this);`
    static std::shared_ptr<Fiber> Of(Component& owner);
    Fiber(const Fiber&) = delete;
    Fiber& operator=(const Fiber&) = delete;

    // Makes a fiber and starts it.
    static std::shared_ptr<Fiber> Run(Routine routine, FiberBucket bucket = FiberBucket::Update,
                                      Place place = Place::current());

    // Restarts it with this routine alone. An Update fiber takes its first step at once.
    void Start(Routine routine, Place place = Place::current()) override;
    void Start(std::shared_ptr<IFiberRunnable> runnable, Place place = Place::current());

    // Runs until it has to wait. True while there is something left to run. An error of a routine leaves here.
    bool Step() override;
    // Runs the fiber to its end at once. Its routines must not wait for time to pass: that would never end, so it is
    // refused.
    void StepUntilTerminated();

    // Ends everything, the innermost routine first, and calls the handlers.
    void Terminate() override;
    static void TerminateIfAble(const std::shared_ptr<Fiber>& fiber);
    // Ends everything without calling the handlers.
    void Forget();

    // Adds a routine from outside, which runs at the next step. Push calls it on top of the innermost one, and
    // GotoState puts it in that one's place.
    void Push(Routine routine);
    void GotoState(Routine routine);

    bool IsTerminated() const override { return levels.empty(); }
    int Count() const { return static_cast<int>(levels.size()); }

    std::string ToString() const;
    std::string ToShortString() const;
    void Log() const;
    std::string StartPlace() const;  // "GiftView.cpp:42 in Routine GiftView::Open()"

    FiberBucket bucket;

private:
    friend class FiberCtrl;
    friend class FiberPool;
    struct Level {
        Routine code;
        Callback onExit, onLeave, onEnter, onTerminate;
        int serial;
    };

    void AddLevel(Routine code);
    void Leave();
    void Pop(bool isTerminating);
    bool Interpret(Yield yielded);  // true when the fiber has to wait

    std::vector<Level> levels;
    Place startPlace;
    int lastSerial = 0;
    bool isListed = false;  // by the scheduler
};
