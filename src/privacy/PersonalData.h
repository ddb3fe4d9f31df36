// Keeps the backend informed of who the player is: his names, his account and his device. It hears of them when one has
// changed since the last time, and not otherwise. This device keeps no more than a digest of them.
#pragma once

class IPersonalData {
public:
    virtual ~IPersonalData() = default;
    virtual bool Update() = 0;  // whether there was something new to tell
};
