/*
 * Keeps a stack of running flows and tells them when they come to the top or leave it. Each pushed
 * flow has its own fiber and goes on running while others cover it. ChangeTop is the one place
 * where a new top is announced, while TerminateAll leaves without raising changed.
 */
#include "boot/FlowStack.h"

void FlowStack::Push(std::shared_ptr<IFlow> flow) { fiberRunner.Run(PushRunPop(std::move(flow)), false); }

Routine FlowStack::PushAndWait(std::shared_ptr<IFlow> flow) {
    EnumeratorResult<bool> isDone;
    // The result is handed over by value, so this relies on its copies sharing one value.
    fiberRunner.Run(PushRunPopThenTell(std::move(flow), isDone), false);
    while (!isDone.value) co_yield NextFrame{};
}

Routine FlowStack::PushRunPopThenTell(std::shared_ptr<IFlow> flow, EnumeratorResult<bool> isDone) {
    co_yield PushRunPop(std::move(flow));
    isDone.value = true;
}

Routine FlowStack::PushRunPop(std::shared_ptr<IFlow> flow) {
    stack.push_back(flow);
    co_yield ChangeTop(flow);
    co_yield flow;
    std::erase(stack, flow);
    // A flow that ends while covered is just taken out of the stack; the top hasn't changed, so
    // nobody is told.
    if (top == flow) co_yield ChangeTop(stack.empty() ? nullptr : stack.back());
}

Routine FlowStack::ChangeTop(std::shared_ptr<IFlow> flow) {
    // The old top leaves while it is still top, and the new one enters after changed was raised.
    // Flows with transitions are waited for, notified ones aren't.
    if (auto notified = std::dynamic_pointer_cast<INotifiedFlow>(top)) {
        notified->Leave(flow);
    } else if (auto leaving = std::dynamic_pointer_cast<IFlowWithTransitions>(top)) {
        co_yield leaving->Leave(flow);
    }
    const auto old = std::exchange(top, flow);
    changed.Raise(flow, old);
    if (auto notified = std::dynamic_pointer_cast<INotifiedFlow>(top)) {
        notified->Enter(old);
    } else if (auto entering = std::dynamic_pointer_cast<IFlowWithTransitions>(top)) {
        co_yield entering->Enter(old);
    }
}

void FlowStack::TerminateAll() {
    if (auto notified = std::dynamic_pointer_cast<INotifiedFlow>(top)) {
        notified->Leave(nullptr);
    } else if (auto leaving = std::dynamic_pointer_cast<IFlowWithTransitions>(top)) {
        // Nothing can be waited for here, so the leaving routine isn't used.
        leaving->LeaveInstantly();
    }
    stack.clear();
    top = nullptr;
    fiberRunner.Terminate();
}
