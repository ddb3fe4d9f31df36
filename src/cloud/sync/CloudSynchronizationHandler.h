#pragma once

// Synchronizes with the backend at the end of boot, on each return to the game, and whenever a module asks for it.
class ICloudSynchronizationHandler {
public:
    virtual ~ICloudSynchronizationHandler() = default;
    virtual void SynchronizeCloud() = 0;
    bool hasSynced = false;  // the device is registered, and the first run has begun
};
