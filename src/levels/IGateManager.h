#pragma once

// The gates of the main map: an entry that holds the player up until three keys have opened it. The map keeps them.
class IGateManager {
public:
    virtual ~IGateManager() = default;
    virtual bool PlayerOnGate() const = 0;
    virtual int CurrentGateKeys() const = 0;
    virtual void UpdateGate() = 0;  // the player may stand somewhere else now
};
