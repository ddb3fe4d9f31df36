/*
 * Runs flows one after another on a single fiber, with one queue for the whole process. A flow
 * stays at the front of the list while it runs and is removed afterwards, so a queue stopped by
 * TerminateQueue starts its interrupted flow over when Enqueue starts the fiber again.
 */
#include "boot/Flow.h"

namespace {

struct Queue {
    std::shared_ptr<Flow> current;
    std::vector<std::shared_ptr<Flow>> flows;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

Queue& TheQueue() {
    static Queue queue;
    return queue;
}

Routine ProcessQueue() {
    Queue& queue = TheQueue();
    for (;;) {
        if (queue.flows.empty()) {
            // Without this pause an empty queue would loop forever within one step.
            co_yield NextFrame{};
            continue;
        }
        queue.current = queue.flows.front();
        co_yield queue.current->Logic();
        queue.current = nullptr;
        // TerminateAndClearQueue can empty the list while a flow runs, and erasing from an empty
        // vector is undefined.
        if (!queue.flows.empty()) queue.flows.erase(queue.flows.begin());
    }
}

}  // namespace

void Flow::Start(std::shared_ptr<Flow> flow) {
    // While a flow runs or waits, the new one is dropped; Enqueue is the way to line up.
    if (!TheQueue().flows.empty()) return;
    TerminateQueue();
    Enqueue(std::move(flow));
}

void Flow::Enqueue(std::shared_ptr<Flow> flow) {
    TheQueue().flows.push_back(std::move(flow));
    if (TheQueue().fiber->IsTerminated()) TheQueue().fiber->Start(ProcessQueue());
}

std::shared_ptr<Flow> Flow::Current() { return TheQueue().current; }
bool Flow::Step() { return TheQueue().fiber->Step(); }
void Flow::TerminateQueue() { TheQueue().fiber->Terminate(); }

void Flow::TerminateAndClearQueue() {
    TheQueue().current = nullptr;
    TerminateQueue();
    TheQueue().flows.clear();
}
