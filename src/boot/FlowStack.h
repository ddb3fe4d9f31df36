#pragma once

#include <memory>
#include <vector>

#include "base/Event.h"
#include "runtime/FiberRunner.h"
#include "runtime/Routine.h"

// A screen of the running game: the map, a level, a gate.
class IFlow : public IFiberRunnable {};

// A flow that hears when it becomes the top, and when it stops being it.
class INotifiedFlow : public virtual IFlow {
public:
    virtual void Enter(std::shared_ptr<IFlow> previousFlow) = 0;
    virtual void Leave(std::shared_ptr<IFlow> nextFlow) = 0;
};

// A flow that takes its time for it.
class IFlowWithTransitions : public virtual IFlow {
public:
    virtual Routine Enter(std::shared_ptr<IFlow> oldFlow) = 0;
    virtual Routine Leave(std::shared_ptr<IFlow> newFlow) = 0;
    virtual void LeaveInstantly() = 0;
};

// The main loop of the game's screens. A pushed flow runs to its end on a fiber of its own; flows below the top go on
// running, and look whether they are the top before they react.
class IFlowStack {
public:
    virtual ~IFlowStack() = default;

    Event<std::shared_ptr<IFlow>, std::shared_ptr<IFlow>> changed;  // the new top, the old one

    virtual std::shared_ptr<IFlow> Top() const = 0;
    virtual void Push(std::shared_ptr<IFlow> flow) = 0;
    virtual Routine PushAndWait(std::shared_ptr<IFlow> flow) = 0;
    virtual const std::vector<std::shared_ptr<IFlow>>& TraverseStack() const = 0;  // the bottom first
    virtual void TerminateAll() = 0;

    // The lowest flow of this type, null when there is none.
    template <class T>
    std::shared_ptr<T> Find() const {
        for (const auto& flow : TraverseStack()) {
            if (auto found = std::dynamic_pointer_cast<T>(flow)) return found;
        }
        return nullptr;
    }
    template <class T>
    bool IsFlowInStack() const {
        return Find<T>() != nullptr;
    }
};

class FlowStack final : public IFlowStack {
public:
    std::shared_ptr<IFlow> Top() const override { return top; }
    void Push(std::shared_ptr<IFlow> flow) override;
    Routine PushAndWait(std::shared_ptr<IFlow> flow) override;
    const std::vector<std::shared_ptr<IFlow>>& TraverseStack() const override { return stack; }
    void TerminateAll() override;

    void Step() { fiberRunner.Step(); }
    bool FibersAreDone() const { return fiberRunner.IsDone(); }

private:
    Routine PushRunPop(std::shared_ptr<IFlow> flow);
    Routine PushRunPopThenTell(std::shared_ptr<IFlow> flow, EnumeratorResult<bool> isDone);
    Routine ChangeTop(std::shared_ptr<IFlow> flow);

    std::vector<std::shared_ptr<IFlow>> stack;
    std::shared_ptr<IFlow> top;
    FiberRunner fiberRunner;
};
