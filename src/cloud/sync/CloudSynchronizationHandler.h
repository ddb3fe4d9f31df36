#pragma once

// Synchronizes with the backend at the end of boot and on each return to the game, again and again until all answers
// have come; and whenever a module asks for it.
class ICloudSynchronizationHandler {
public:
    virtual ~ICloudSynchronizationHandler() = default;
    virtual void SynchronizeCloud() = 0;
    bool hasSynced = false;  // the device is registered, and the first run has begun
};
