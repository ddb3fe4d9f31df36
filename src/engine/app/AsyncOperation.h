#pragma once

// Something that the engine does in the background: a load, a request. It also finishes while the main thread only
// asks.
class AsyncOperation {
public:
    virtual ~AsyncOperation() = default;
    virtual bool IsDone() = 0;
};
