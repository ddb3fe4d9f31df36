#pragma once

#include <memory>
#include <vector>

#include "runtime/Fiber.h"

// A stretch of the game that runs from start to end, one after another on a queue of their own: the boot flow, the
// story. The screens of the running game live on the flow stack instead.
class Flow {
public:
    virtual ~Flow() = default;
    virtual Routine Logic() = 0;

    // Starts the flow when the queue is empty; otherwise nothing happens.
    static void Start(std::shared_ptr<Flow> flow);
    // Runs the flow after those that wait.
    static void Enqueue(std::shared_ptr<Flow> flow);
    static std::shared_ptr<Flow> Current();

    static bool Step();
    // Ends the running flow; it begins anew when the next one is enqueued.
    static void TerminateQueue();
    static void TerminateAndClearQueue();
};
